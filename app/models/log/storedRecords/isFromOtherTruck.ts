import type { DailyLog } from '../DailyLog'
import type { DailyLogVehicle } from '../DailyLogParts'
import type { ELDEvent } from '../ELDEvents'

export interface TruckHistory {
  /** The driver's logs, oldest first. */
  logs: readonly DailyLog[]
  /** The vehicle that the module is in, as the log describes it. */
  vehicle: Partial<Pick<DailyLogVehicle, 'loggerRemoteId' | 'vehicleVin'>>
}

/**
 * Returns true if an event belongs to another truck. Both the module and the VIN have to differ,
 * because a truck can get another module, and a module can move to another truck.
 */
export function isFromOtherTruck(
  { vehicleInstanceId: id }: ELDEvent,
  { logs, vehicle }: TruckHistory,
) {
  const known = logs.flatMap(({ vehicles }) => vehicles).find(({ instanceId }) => instanceId === id)
  const names = ['loggerRemoteId', 'vehicleVin'] as const
  return names.every(name => known?.[name] && vehicle[name] && known[name] !== vehicle[name])
}
