/*
 * Checks the times given to new events when the log's clock and the phone's clock disagree. Each
 * case sets both clocks and compares the time for a chosen status with the time for other events,
 * which must also stay in order.
 */
import { localTime, makeLogs, readChanges } from 'simulation/testing/hosLogs'
import { afterEach, expect, test, vi } from 'vitest'
import { getRecordingTime, getStatusTime } from './recordingTime'

afterEach(() => void vi.useRealTimers())

const logs = makeLogs(
  readChanges('2024-01-16 08:00 on, 18:00 off', '2024-01-17 08:00 on'),
  localTime('2024-01-17 12:00').epochMilliseconds,
)
const signed = [logs[0].clone({ isSigned: true }), ...logs.slice(1)]
/**
 * Without events on the newest day, the time can only fall back to the start of that day.
 */
const withoutToday = [signed[0], signed[1].clone({ eldEvents: [] })]
/**
 * The newest log's signature is ignored, so this must give the same result as unsigned logs.
 */
const withSignedToday = signed.map(log => log.clone({ isSigned: true }))

// The times are the log's clock, the phone's clock, the expected status time and the expected time
// of other events. At 07:59:30, the last event at 08:00 is 30 seconds ahead, which is within the
// allowed minute, so a status keeps 07:59:30 while other events move up to 08:00.
test.each([
  ['has the time of the log', logs, '17 09:00', '17 09:12', '17 09:00', '17 09:00'],
  [
    'has the time of the log even if today is already signed',
    withSignedToday,
    '17 09:00',
    '17 09:12',
    '17 09:00',
    '17 09:00',
  ],
  [
    'ignores the time of the phone if the log is only a moment behind the last event',
    logs,
    '17 07:59:30',
    '17 08:12',
    '17 07:59:30',
    '17 08:00',
  ],
  [
    'has the time of the phone if the log is minutes behind the last event',
    logs,
    '17 07:50',
    '17 08:02',
    '17 08:02',
    '17 08:02',
  ],
  [
    'is never before the last event, unless it is a status that the driver chooses',
    logs,
    '17 07:50',
    '17 07:45',
    '17 07:45',
    '17 08:00',
  ],
  [
    'has the time of the phone if the log is still in a signed day',
    withoutToday,
    '16 23:53',
    '17 00:05',
    '17 00:05',
    '17 00:05',
  ],
  [
    'follows the signed day if the phone is still in it, too',
    withoutToday,
    '16 23:53',
    '16 23:50',
    '16 23:50',
    '17 00:00',
  ],
])('a new event %s', (_, dailyLogs, logNow, phoneNow, status, other) => {
  const at = (time: string) => localTime(`2024-01-${time}`)
  vi.useFakeTimers({ toFake: ['Date'], now: at(phoneNow).epochMilliseconds })
  expect(getStatusTime(dailyLogs, at(logNow))).toEqual(at(status))
  expect(getRecordingTime(dailyLogs, at(logNow))).toEqual(at(other))
})
