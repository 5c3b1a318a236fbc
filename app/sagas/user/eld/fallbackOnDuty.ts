import { updateDailyLogs } from 'app/actions/dailyLog'
import { getIndicatorsAt, repeatSituation } from 'app/actions/eld/eventValues'
import { updateHOS } from 'app/actions/violations'
import { getLogger } from 'app/core/logging'
import { call, getServices } from 'app/core/tasks'
import { isBefore } from 'app/core/time/instant'
import { KmToMiles } from 'app/core/units'
import { MAX_DEVICE_CLOCK_DRIFT_MS } from 'app/models/ApplicationError'
import {
  beginsDriving,
  getOriginalSourceEvent,
  wasConnectedAfter,
} from 'app/models/log/dailyLogUtils'
import {
  EventCode,
  EventRecordOrigin,
  EventRecordStatus,
  EventType,
} from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { getCorrection, getLogNow } from 'app/models/log/logClock'
import { isDrivingNow } from 'app/models/log/specialUse'
import { type DailyLog, type ELDEvent, ELDEvents, type RawData } from 'app/models/ModelRegistry'
import { getSavedClock } from 'app/models/vehicle/moduleClock'
import { toTenths, toWholeMiles } from 'app/models/vehicle/readings'
import { findLastStop } from 'app/services/localStorage/rawData'
import { getDeviceByRemoteId } from 'app/services/localStorage/vehicles'
import { retryUntilStored } from '../retryUntilStored'
import { getLogForTime } from './getLogForTime'

const logger = getLogger('app.sagas.user.eld')

const maxDays = 14

/**
 * Ends a drive if the app didn't see its end. There are three cases:
 * 1. The module's records show where the truck stopped: the drive ends there.
 * 2. Without such records, it ends when the driver logged out of the phone that followed it.
 * 3. Without a logout either, it ends one second after its last event.
 */
export function* recordFallbackOnDuty() {
  const { getState } = yield* getServices()
  const { today, all } = getState().dailyLogs
  if (!today || !isDrivingNow(today) || !today.currentVehicle) return
  const drive = findDrive(all, today.date)
  if (!drive) return
  const stop = yield* findStop(drive)
  const values = stop ? yield* describeStop(stop, drive) : repeatLastEvent(drive)
  const log = yield* getLogForTime(values.eventDateTime)
  const event = new ELDEvents.DutyStatusChange({
    eventCode: EventCode.DutyStatusChange.OnDuty,
    eventRecordOrigin: EventRecordOrigin.Automatic,
    ...getIndicatorsAt(log, values.eventDateTime),
    ...values,
  })
  yield* retryUntilStored(
    updateDailyLogs(updater => {
      // An earlier attempt may have only just been saved.
      if (updater.today && isDrivingNow(updater.today)) updater.addEldEvent(log.date, event)
    }),
  )
  // Otherwise, the hours left on the first screen would still include the rest of the drive.
  yield* retryUntilStored(updateHOS())
}

interface Drive {
  log: DailyLog
  /** The start of the drive, as it is in the log now (`driving`) and as the ELD recorded it. */
  driving: ELDEvent
  source: ELDEvent
  /** The latest position event, or `driving` if there is none since. */
  lastEvent: ELDEvent
  /**
   * When the driver logged out during the drive. Null if a module was connected afterwards, because
   * the drive may have continued.
   */
  logoutTime: Temporal.Instant | null
}

/**
 * Returns the drive that is still open. Returns null if the driver has entered it by hand, because
 * then only the driver ends it.
 */
function findDrive(logs: readonly DailyLog[], today: string): Drive | null {
  const { Automatic, AssumedFromUD } = EventRecordOrigin
  const firstDate = LogDate.offset(today, -maxDays)
  let lastPosition: ELDEvent | undefined
  let lastLogout: ELDEvent | undefined
  for (const log of logs.filter(({ date }) => date >= firstDate).reverse()) {
    const events = log.eldEvents.filter(event => !event.isUnidentified)
    lastPosition ??= events.findLast(({ eventType }) => eventType === EventType.IntermediateLog)
    lastLogout ??= events.findLast(isLogout)
    const driving = events.findLast(
      event =>
        beginsDriving(event) &&
        (event.eventRecordOrigin === Automatic ||
          event.eventRecordStatus === EventRecordStatus.Active),
    )
    if (!driving) continue
    const source = getOriginalSourceEvent(driving, log.eldEvents)
    const isRecorded =
      driving.eventRecordOrigin !== AssumedFromUD && source.eventRecordOrigin === Automatic
    if (!isRecorded) return null
    const isLater = (event: ELDEvent | undefined): event is ELDEvent =>
      event !== undefined && isBefore(driving.eventDateTime, event.eventDateTime)
    const logoutTime = isLater(lastLogout) ? lastLogout.eventDateTime : null
    return {
      log,
      driving,
      source,
      lastEvent: isLater(lastPosition) ? lastPosition : driving,
      logoutTime: logoutTime && wasConnectedAfter(logs, logoutTime) ? null : logoutTime,
    }
  }
  return null
}

/** Returns the module's record of the stop, if it reported one before the app ended. */
function* findStop({ log, source, logoutTime }: Drive) {
  const { db, getState } = yield* getServices()
  const { carrier } = getState()
  const { loggerRemoteId } = log.getVehicleByInstanceId(source.vehicleInstanceId) ?? {}
  if (!carrier || !loggerRemoteId) return null
  const find = getDeviceByRemoteId(carrier.id!, loggerRemoteId)
  const device = yield* call(() => db.dispatch(find))
  if (!device?.id) return null
  const { id } = device
  const milliseconds = getCorrection(getSavedClock(device))
  // The clocks may have been set since.
  const latest = getLogNow(getState()).add({ milliseconds: MAX_DEVICE_CLOCK_DRIFT_MS })
  // After the logout, the truck may have had other drivers.
  const end = logoutTime ?? latest
  const [from, to] = [source.eventDateTime, end].map(time => time.subtract({ milliseconds }))
  const stop = yield* call(() => db.dispatch(findLastStop(id, from, to)))
  return stop?.clone({ time: stop.time!.add({ milliseconds }) })
}

function* describeStop(stop: RawData, { driving, source, lastEvent }: Drive) {
  const { geodb } = yield* getServices()
  const { time, odometer, engineHours, gpsLat, gpsLon } = stop
  const hasPosition = gpsLat !== null && gpsLon !== null
  const isLater = time !== null && isBefore(driving.eventDateTime, time)
  return {
    eventDateTime: isLater ? time : getNextSecond(driving),
    // After a restart during the drive, the truck has a new entry, which already has the miles up to
    // the last position.
    vehicleInstanceId: (lastEvent === driving ? source : lastEvent).vehicleInstanceId,
    totalVehicleMiles: toWholeMiles(odometer),
    totalEngineHours: toTenths(engineHours),
    tripVehicleMiles: round(
      getTrip(odometer && odometer * KmToMiles, source.totalVehicleMiles, source.tripVehicleMiles),
    ),
    tripEngineHours: toTenths(
      getTrip(engineHours, source.totalEngineHours, source.tripEngineHours),
    ),
    latitude: hasPosition ? gpsLat : 'X',
    longitude: hasPosition ? gpsLon : 'X',
    locationDescription: hasPosition
      ? yield* call(() => geodb.findGeoLocation(gpsLat, gpsLon))
      : null,
    dxSinceLastFix: 0,
  }
}

/**
 * Returns the miles or engine hours since the start of the trip. `sourceTotal` and `sourceTrip` are
 * the readings at the start of the drive.
 */
function getTrip(total: number | null, sourceTotal: number | null, sourceTrip: number | null) {
  if (total === null || sourceTotal === null) return null
  return total - (sourceTotal - (sourceTrip ?? 0))
}

const round = (value: number | null) => value && Math.round(value)

const isLogout = ({ eventType, eventCode }: ELDEvent) =>
  eventType === EventType.DriverLoginLogout && eventCode === EventCode.DriverLoginLogout.Logout

function repeatLastEvent({ lastEvent, logoutTime }: Drive) {
  logger.debug('making fallback ODND')
  const wasFollowed = logoutTime && isBefore(lastEvent.eventDateTime, logoutTime)
  const eventDateTime = wasFollowed ? logoutTime : getNextSecond(lastEvent)
  return { ...repeatSituation(lastEvent), eventDateTime }
}

const getNextSecond = ({ eventDateTime }: ELDEvent) => eventDateTime.add({ seconds: 1 })
