import type { DailyLogUpdater, VehicleChoice } from 'app/actions/dailyLog'
import { noReadings, typedPosition } from 'app/actions/eld/eventValues'
import { SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import { EditEldEventError, EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import { EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { type DailyLog, type ELDEvent, ELDEvents } from 'app/models/ModelRegistry'

export type EventValues = Parameters<ELDEvent['clone']>[0]
type UseTypeValues = ConstructorParameters<typeof ELDEvents.UseTypeChange>[0]

const { DriverEdit } = EventRecordOrigin

/**
 * Returns the event that the driver has edited. Throws if the co-driver has taken over the driving,
 * or the office has changed it, in the meantime.
 */
export function findEditedEvent(log: DailyLog, sequenceNo: number | null | undefined): ELDEvent {
  const event = log.getEldEventBySequenceNo(sequenceNo)
  if (event?.isActiveForDriver) return event
  throw new EditEldEventError(EditEldEventErrorTypes.DailyLogChanged)
}

/**
 * Replaces an event with a copy that has the driver's edits, because recorded events never change.
 */
export function replaceEvent(
  updater: DailyLogUpdater,
  date: string,
  event: ELDEvent,
  changes: EventValues,
) {
  const { sequenceNo, latitude } = event
  updater.deleteEldEvent(date, sequenceNo!)
  const copy = event.clone({
    ...changes,
    // The location that the driver entered replaces the position, unless a malfunction has caused
    // its loss.
    ...(latitude !== 'E' && isRelocated(event, changes) && typedPosition),
    eventRecordOrigin: DriverEdit,
    sourceSequenceNo: sequenceNo,
  })
  return updater.addEldEvent(date, copy).payload
}

/**
 * Records an unchanged event again, so that it comes after the copies of others with the same time.
 */
export function repeatEvent(updater: DailyLogUpdater, date: string, event: ELDEvent) {
  updater.deleteEldEvent(date, event.sequenceNo!)
  updater.addEldEvent(date, event.clone({ sourceSequenceNo: event.sequenceNo }))
}

/** Adds a use type change to the log of its time, which may be that of the day before or after. */
export function addUseTypeChange(updater: DailyLogUpdater, values: UseTypeValues) {
  const { date } = updater.getOrCreateDailyLogForTime(values.eventDateTime)
  const event = new ELDEvents.UseTypeChange({ ...values, eventRecordOrigin: DriverEdit })
  return updater.addEldEvent(date, event)
}

/**
 * Returns a function that returns the values for moving an event to the chosen vehicle. There are
 * none if the event was recorded with that vehicle, so that it keeps its readings.
 */
export function createVehicleChanger(
  updater: DailyLogUpdater,
  date: string,
  { vehicleType, vehicle }: VehicleChoice,
) {
  let instanceId: string | undefined
  return (event: { vehicleInstanceId?: string | null }) => {
    const isOfLog = vehicleType === SelectedVehicleTypes.DailyLog
    if (!vehicle || (isOfLog && vehicle.instanceId === event.vehicleInstanceId)) return {}
    instanceId ??= updater.getOrCreateVehicleInstanceId(date, vehicleType, vehicle)
    return { vehicleInstanceId: instanceId, ...noReadings }
  }
}

function isRelocated(event: ELDEvent, { locationDescription }: EventValues) {
  // If the event has no location, a form has an empty text.
  return (
    locationDescription !== undefined &&
    (locationDescription || null) !== (event.locationDescription || null)
  )
}
