import { bundledFiles } from 'app/platform/bundledFiles'
import type { RoadNetwork } from './RoadNetwork'
import { readNetwork } from './readNetwork'

let roads: Promise<RoadNetwork> | undefined

/** The highways. A cheap phone reads them for a second, so only who shows a map or wants a way asks. */
export async function openRoads() {
  roads ??= load()
  try {
    return await roads
  } catch (error) {
    // The next one tries again.
    roads = undefined
    throw error
  }
}

const load = async () => readNetwork(await bundledFiles.read('roads.bin'))
