import { getDutyStatusCode } from './dutyStatus'
import type { DutyStatusEvent } from './dutyStatusEvents'

const measuredFields = [
  'tripVehicleMiles',
  'tripEngineHours',
  'latitude',
  'longitude',
  'dxSinceLastFix',
] as const

type MeasuredValues = Partial<Pick<DutyStatusEvent, (typeof measuredFields)[number]>>

/** Returns the values to record an entry as a change of duty status. */
export const convertDutyStatusEventFields = (entry: DutyStatusEvent) =>
  convertFields(entry, getDutyStatusCode(entry.dutyStatus))

/** Returns the values to record an entry's use type as a change of use type. */
export const convertUseTypeEventFields = (entry: DutyStatusEvent) =>
  convertFields(entry, Number(entry.eventCodes.type))

function convertFields(entry: DutyStatusEvent, eventCode: number) {
  const measured = measuredFields
    .filter(name => name in entry)
    .map(name => [name, entry[name] ?? null])
  return {
    eventDateTime: entry.time,
    eventCode,
    locationDescription: entry.location,
    annotation: entry.notes,
    vehicleInstanceId: entry.vehicleInstanceId ?? null,
    ...(Object.fromEntries(measured) as MeasuredValues),
  }
}
