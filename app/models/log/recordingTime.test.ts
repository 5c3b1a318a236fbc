import { localTime, makeLogs, readChanges } from 'simulation/testing/hosLogs'
import { afterEach, expect, test, vi } from 'vitest'
import { getRecordingTime, getStatusTime } from './recordingTime'

afterEach(() => void vi.useRealTimers())

const logs = makeLogs(
  readChanges('2024-01-16 08:00 on, 18:00 off', '2024-01-17 08:00 on'),
  localTime('2024-01-17 12:00').epochMilliseconds,
)
const signed = [logs[0]!.clone({ isSigned: true }), ...logs.slice(1)]
const withoutToday = [signed[0]!, signed[1]!.clone({ eldEvents: [] })]

test.each([
  ['goes by the log', logs, '17 09:00', '17 09:12', '17 09:00', '17 09:00'],
  [
    'was a moment ago, if a record came late',
    logs,
    '17 07:59:30',
    '17 08:12',
    '17 07:59:30',
    '17 08:00',
  ],
  ['follows what another clock has timed', logs, '17 07:50', '17 08:02', '17 08:02', '17 08:02'],
  [
    'stays behind it, whatever the clocks say',
    logs,
    '17 07:50',
    '17 07:45',
    '17 07:45',
    '17 08:00',
  ],
  ['is not in a signed day', withoutToday, '16 23:53', '17 00:05', '17 00:05', '17 00:05'],
  [
    'is after it on a phone that is behind',
    withoutToday,
    '16 23:53',
    '16 23:50',
    '16 23:50',
    '17 00:00',
  ],
])('what happens now %s', (_, dailyLogs, logNow, phoneNow, status, other) => {
  const at = (time: string) => localTime(`2024-01-${time}`)
  vi.useFakeTimers({ toFake: ['Date'], now: at(phoneNow).epochMilliseconds })
  expect(getStatusTime(dailyLogs, at(logNow))).toEqual(at(status))
  expect(getRecordingTime(dailyLogs, at(logNow))).toEqual(at(other))
})
