import { openUnidentifiedDriving } from 'app/actions/changeRequests'
import { addVehicle } from 'app/actions/changeRequests/assignedEvents'
import {
  type DailyLogUpdater,
  endSpecialUseAt,
  updateDailyLogs,
  vehicleAddedForCurrentSession,
} from 'app/actions/dailyLog'
import { SUT_PLACEHOLDER_EVENT_COMMENT } from 'app/actions/eld'
import { getIndicatorsAt } from 'app/actions/eld/eventValues'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import { isConveyanceInDoubt } from 'app/models/log/conveyance'
import { describeVehicle } from 'app/models/log/DailyLogParts'
import { beginsDriving } from 'app/models/log/dailyLogUtils'
import {
  EventCode,
  EventRecordOrigin,
  EventRecordStatus,
  EventType,
  MalfunctionDiagnosticCode,
} from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { getLogNow, toLogTime } from 'app/models/log/logClock'
import { getRecordingTime } from 'app/models/log/recordingTime'
import { isFromOtherTruck, shareEvents, type TruckHistory } from 'app/models/log/storedRecords'
import {
  ChangeRequests,
  DailyLog,
  type ELDEvent,
  ELDEvents,
  type RawData,
  Vehicle,
} from 'app/models/ModelRegistry'
import { toTenths, toWholeMiles } from 'app/models/vehicle/readings'
import type { AsyncAction } from 'app/types'
import { moveGuessedEnd } from './moveGuessedEnd'
import type { RecordTransfer } from './ptRawData'
import type { Findings } from './retrace'
import { endRecordTransfer } from './unfinishedTransfer'

const logger = getLogger('app.sagas.user.device')

const { AssignEldEventsVehicle, AssignLocalEldEvents } = ChangeRequests

const recordedDays = 8

/**
 * Writes the events of a transfer in one transaction, and only once. If the app ends at any point,
 * no event is lost or duplicated. If the log refuses a part, only that part is left out.
 */
export const writeEvents =
  (recordTransfer: RecordTransfer, findings: Findings): AsyncAction =>
  async ({ dispatch }) => {
    const refused = new Set<number>()
    const current: { part: number | null } = { part: null }
    while (true) {
      try {
        return await dispatch(
          updateDailyLogs(async updater => {
            current.part = null
            if (!(await updater.tx.dispatch(endRecordTransfer(recordTransfer.device)))) return
            for (const [part, write] of planWrites(updater, recordTransfer, findings).entries()) {
              if (refused.has(part)) continue
              current.part = part
              write()
            }
            current.part = null
          }),
        )
      } catch (error) {
        if (current.part === null) throw error
        logger.error(`cannot record a part of what a module stored, error=${describeError(error)}`)
        refused.add(current.part)
      }
    }
  }

function planWrites(updater: DailyLogUpdater, recordTransfer: RecordTransfer, findings: Findings) {
  const { dailyLogs: logs, state, today } = updater
  const { device, vehicle } = recordTransfer
  const { walk, now, getPlace } = findings
  const firstDate = LogDate.offset(today!.date, -recordedDays)
  const { startTime: earliest } = DailyLog.getSlotForDate(logs, state.carrier!, firstDate)
  const identity = describeVehicle(vehicle ?? new Vehicle(), device)
  const situation = { logs, earliest, now, vehicle: identity }
  const { own, replaced, proposed } = shareEvents(walk, situation)
  const addPlace = (event: ELDEvent) => event.clone({ locationDescription: getPlace(event) })
  return [
    // This comes first, because it only works while the guessed end is the last recorded event. The
    // driver's own entries may follow.
    () => moveGuessedEnd(updater, findings, identity),
    () => {
      if (walk.untimed) addClockMalfunction(updater, walk.untimed, identity)
    },
    () => {
      for (const { date, event } of replaced) updater.deleteEldEvent(date, event.sequenceNo!)
      const isContinued = replaced.length > 0 && !own.some(beginsDriving)
      const last = isContinued ? findLastReading(updater.dailyLogs, now, situation) : null
      addOwnEvents(updater, own.map(addPlace), recordTransfer, identity, last)
    },
    ...proposed.map(({ readings, events }) => () => {
      const vehicle = new AssignEldEventsVehicle({ ...identity, ...readings })
      const payload = new AssignLocalEldEvents.Payload({ vehicle, eldEvents: events.map(addPlace) })
      openUnidentifiedDriving(updater, new AssignLocalEldEvents({ payload }))
    }),
  ]
}

type Identity = ReturnType<typeof describeVehicle>

/** Returns the event with the last odometer reading, or null if it's from another truck. */
function findLastReading(logs: readonly DailyLog[], now: Temporal.Instant, truck: TruckHistory) {
  const last = DailyLog.findLastEvent(
    logs,
    now,
    event => event.isActiveForDriver && Boolean(event.totalVehicleMiles),
  )
  return last && !isFromOtherTruck(last, truck) ? last : null
}

/** Records a timing malfunction, because the truck moved while the module didn't know the time. */
function addClockMalfunction(updater: DailyLogUpdater, record: RawData, identity: Identity) {
  logger.debug('adding a vehicle instance for the TimingMalfunction event')
  const eventDateTime = getRecordingTime(updater.dailyLogs, getLogNow(updater.state))
  const { date } = updater.getOrCreateDailyLogForTime(eventDateTime)
  const event = new ELDEvents.Malfunction({
    eventCode: EventCode.Malfunction.ELDMalfunctionLogged,
    malfunctionDiagnosticCode: MalfunctionDiagnosticCode.TimingCompliance,
    eventDateTime,
    eventRecordOrigin: EventRecordOrigin.Automatic,
    vehicleInstanceId: addVehicle(updater, date, identity),
    totalVehicleMiles: toWholeMiles(record.odometer),
    totalEngineHours: toTenths(record.engineHours),
  })
  updater.addEldEvent(date, event)
}

function addOwnEvents(
  updater: DailyLogUpdater,
  events: readonly ELDEvent[],
  recordTransfer: RecordTransfer,
  identity: Identity,
  lastReading: ELDEvent | null,
) {
  const getOrAddInstance = createInstanceFinder(updater, recordTransfer, identity)
  // The log already has the start of the current drive. The entry of the new connection starts where
  // the previous one ends, so that no miles are missing between them.
  if (lastReading) getOrAddInstance(updater.today!.date, lastReading)
  const { conveyanceContinuedAt } = recordTransfer.device.deviceInfo ?? {}
  for (const event of events) {
    const { eventDateTime: time, eventType } = event
    const date = updater.getDateForTime(time)
    const log = updater.getOrCreateDailyLogForDate(date)
    const own = event.clone({
      isUnidentified: false,
      vehicleInstanceId: getOrAddInstance(date, event),
      // Only some types of events have these fields; the others ignore them.
      ...getIndicatorsAt(log, time),
    })
    const isInDoubt =
      beginsDriving(event) &&
      isConveyanceInDoubt(updater.dailyLogs, time, identity.vehicleRemoteId, conveyanceContinuedAt)
    if (isInDoubt) endSpecialUseAt(updater, time.subtract({ seconds: 1 }), own)
    const isSpecialUse =
      eventType === EventType.DutyStatusChange &&
      updater.getDailyLogForDate(date).getEventUseType(event) !== EventCode.UseTypeChange.Normal
    const placeholder = {
      eventRecordStatus: EventRecordStatus.InactiveChanged,
      annotation: SUT_PLACEHOLDER_EVENT_COMMENT,
    }
    updater.addEldEvent(date, isSpecialUse ? own.clone(placeholder) : own)
  }
}

/**
 * Returns a function that finds the ID of the vehicle entry for each event. Call it with the events
 * in order, because each drive gets its own entry.
 */
function createInstanceFinder(
  updater: DailyLogUpdater,
  { clock, device, disconnectTime, vehicle }: RecordTransfer,
  identity: Identity,
) {
  const { connectedAt } = device
  const connectionStartTime = connectedAt && toLogTime(clock, connectedAt)
  const connected = { ...identity, connectionStartTime }
  let last: { id: string; date: string } | null = null
  let isDriving = false
  return (date: string, event: ELDEvent) => {
    const { eventCode, eventDateTime: time, eventType } = event
    const isStatus = eventType === EventType.DutyStatusChange
    if (isStatus) isDriving = eventCode === EventCode.DutyStatusChange.Driving
    // The phone recorded the start of this drive itself.
    if (disconnectTime && !isBefore(time, disconnectTime) && vehicle?.instanceId)
      return vehicle.instanceId
    const isOfLastDrive = isStatus
      ? !isDriving
      : isDriving || eventType !== EventType.EngineStartStop
    if (last && isOfLastDrive && date <= LogDate.offset(last.date, 1)) return last.id
    last = { id: addVehicle(updater, date, connected, event), date }
    if (date === updater.today!.date)
      updater.addSuccessAction(vehicleAddedForCurrentSession(last.id))
    return last.id
  }
}
