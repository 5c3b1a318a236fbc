import type { TripWorkflowTask } from './TripWorkflowTask'

export interface Surroundings {
  /** An ELD module of a known truck is connected. */
  hasVehicle: boolean
  /** The phone or the truck knows where it is. */
  hasLocation: boolean
}

export type MissingRequirement = 'vehicle' | 'location' | 'both'

/** What keeps the driver from a task. */
export function findMissingRequirement(
  { requiresLocation, requiresVehicle }: TripWorkflowTask,
  { hasVehicle, hasLocation }: Surroundings,
): MissingRequirement | null {
  const lacksVehicle = requiresVehicle && !hasVehicle
  const lacksLocation = requiresLocation && !hasLocation
  if (lacksVehicle && lacksLocation) return 'both'
  if (lacksVehicle) return 'vehicle'
  return lacksLocation ? 'location' : null
}
