import type { TripWorkflowTask } from './TripWorkflowTask'

export interface Surroundings {
  /** An ELD module of a known truck is connected. */
  hasVehicle: boolean
  /** The phone or the truck knows its position. */
  hasLocation: boolean
}

export type MissingRequirement = 'vehicle' | 'location' | 'both'

/** Returns what is missing to start the task, or null if the driver can start it. */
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
