import { toInstant } from 'app/core/time/instant'
import { RawData } from 'app/models/ModelRegistry'
import { correctRollover, readGps, readNumber, readTime } from './conversions'
import type { PtMessage } from './messages'
import type { Reports } from './Reports'

/** Engine values that are older than this many seconds are out of date. */
const maxValueAge = 15
/** An earlier date means that the module's clock was never set. */
const firstDate = '20170101'

/** What is known about the module when a record arrives. */
interface ModuleState {
  productName: string
  firmwareVersion: string | null
  /** True if the truck has reported no VIN, not even one with an error. */
  hasNoVin: boolean
  reports: Reports
}

/** Returns true for a live record. A record that doesn't say is live, unless it comes as RES. */
export function isLiveRecord({ name, values }: PtMessage) {
  const live = values.get('l')
  return live === undefined ? name !== 'RES' : live === '1'
}

/**
 * Reads a record, and whether the module was connected to the engine at the time. Throws an error
 * if the record can't be read.
 */
export function readRecord(message: PtMessage, type: string, state: ModuleState) {
  const get = (key: string) => message.values.get(key) ?? ''
  const gps = readGps(get('G'))
  if (!gps) throw new Error('not enough items in GPS field')
  const receivedAt = toInstant(Date.now())
  const isLive = isLiveRecord(message)
  const age = readNumber(get('a'))
  const isFresh = age === null || age <= maxValueAge
  const [speed, rpm, odometer] = [get('V'), get('R'), get('O')].map(readNumber)
  const isTimedByPhone = isLive && get('D') < firstDate
  const engineConnected =
    !(state.hasNoVin && !rpm && !odometer) || (age !== null && isFresh && get('D') > firstDate)

  const record = new RawData({
    type,
    time: isTimedByPhone ? receivedAt : correctRollover(readTime(get('D'), get('T')), receivedAt),
    seqGen: readNumber(get('D')),
    seqNo: readNumber(get('N')),
    speed: isFresh ? speed : 0,
    rpm: isFresh ? rpm : 0,
    engineRunning: isFresh ? isEngineRunning(rpm, speed) : false,
    odometer: engineConnected ? odometer : null,
    odometerFromMIL: engineConnected
      ? isFromLamp(message.values.get('o'), state.productName)
      : null,
    engineHours: engineConnected ? readNumber(get('H')) : null,
    ...gps,
    firmwareVersion: state.firmwareVersion,
    ackRequired: !isLive,
    isLive,
    receivedAt,
    isTimedByPhone,
    ...(isLive && state.reports.getValues()),
  })
  return { record, engineConnected }
}

/**
 * Returns null if the truck doesn't report its engine speed. This includes an engine speed of 0
 * while the truck is moving.
 */
function isEngineRunning(rpm: number | null, speed: number | null) {
  if (rpm === null || (rpm === 0 && (speed ?? 0) >= 8)) return null
  return rpm >= 50
}

function isFromLamp(source: string | undefined, productName: string) {
  if (source === undefined) return false
  return productName === 'PT40' ? source === '0' : (Number.parseInt(source, 10) & 3) === 1
}
