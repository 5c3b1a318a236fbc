import type { DailyLogUpdater, VehicleChoice } from 'app/actions/dailyLog'
import { noReadings, typedPosition } from 'app/actions/eld/eventValues'
import { SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import { EditEldEventError, EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import { EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { type DailyLog, type ELDEvent, ELDEvents } from 'app/models/ModelRegistry'

export type EventValues = Parameters<ELDEvent['clone']>[0]
type UseTypeValues = ConstructorParameters<typeof ELDEvents.UseTypeChange>[0]

const { DriverEdit } = EventRecordOrigin

/** The co-driver may have taken over the driving, or the office changed it, while it was edited. */
export function findEditedEvent(log: DailyLog, sequenceNo: number | null | undefined): ELDEvent {
  const event = log.getEldEventBySequenceNo(sequenceNo)
  if (event?.isActiveForDriver) return event
  throw new EditEldEventError(EditEldEventErrorTypes.DailyLogChanged)
}

/** Recorded events never change: a copy with the driver's edits takes the place of the event. */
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
    // The driver's word takes the place of the position, except of one that a malfunction lost.
    ...(latitude !== 'E' && isRelocated(event, changes) && typedPosition),
    eventRecordOrigin: DriverEdit,
    sourceSequenceNo: sequenceNo,
  })
  return updater.addEldEvent(date, copy).payload
}

/** Puts an event as it is behind the copies of others that have its time. */
export function repeatEvent(updater: DailyLogUpdater, date: string, event: ELDEvent) {
  updater.deleteEldEvent(date, event.sequenceNo!)
  updater.addEldEvent(date, event.clone({ sourceSequenceNo: event.sequenceNo }))
}

/** Adds a change of use type to the log of its time, which may be the one before or after. */
export function addUseTypeChange(updater: DailyLogUpdater, values: UseTypeValues) {
  const { date } = updater.getOrCreateDailyLogForTime(values.eventDateTime)
  const event = new ELDEvents.UseTypeChange({ ...values, eventRecordOrigin: DriverEdit })
  return updater.addEldEvent(date, event)
}

/**
 * Gives the values with which an event moves to the chosen vehicle: none when it was recorded with
 * it, so that it keeps its readings.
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
  // A form has an empty text where the event has none.
  return (
    locationDescription !== undefined &&
    (locationDescription || null) !== (event.locationDescription || null)
  )
}
