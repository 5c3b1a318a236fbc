import { bundledFiles } from 'app/platform/bundledFiles'
import type { RoadNetwork } from './RoadNetwork'
import { readNetwork } from './readNetwork'

let roads: Promise<RoadNetwork> | undefined

/**
 * Returns the highways. Only call this to show a map or find a route, because a cheap phone needs a
 * second to read them.
 */
export async function openRoads() {
  roads ??= load()
  try {
    return await roads
  } catch (error) {
    // The next call tries again.
    roads = undefined
    throw error
  }
}

const load = async () => readNetwork(await bundledFiles.read('roads.bin'))
