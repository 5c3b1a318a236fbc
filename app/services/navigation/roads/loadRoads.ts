import type { RoadData } from './RoadMap'

/** A part of its own, which comes only when a map is shown or a way is looked for. */
export async function loadRoads() {
  const { default: roads } = await import('../../../../assets/roads.json')
  return roads as unknown as RoadData
}
