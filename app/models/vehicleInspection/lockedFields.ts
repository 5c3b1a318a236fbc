import type { TripWorkflowDVIR } from '../tripWorkflow/TripWorkflowTask'

type SetupField = 'time' | 'vehicle' | 'odometer' | 'location'

const fieldsByName = new Map<string, SetupField>([
  ['inspected_at', 'time'],
  ['vehicle_id', 'vehicle'],
  ['vehicle_odometer', 'odometer'],
  ['location_description', 'location'],
  ['location', 'location'],
])

/** Returns the fields of an inspection that the driver can't change, according to a trip's task. */
export const getLockedFields = (task: TripWorkflowDVIR | null | undefined) =>
  new Set(task?.uneditableFields.map(name => fieldsByName.get(name)))
