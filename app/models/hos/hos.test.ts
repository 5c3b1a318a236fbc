import { expect, test } from 'vitest'
import { HOS, HOSRuleSet, HOSSnapshot } from '.'
import { type Change, chicago, federalDriver, makeLogs } from './testLogs'

const at = (text: string) =>
  Temporal.PlainDateTime.from(`2024-${text}`).toZonedDateTime('America/Chicago').toInstant()

/** Changes such as "01-16 06:00 on, 07:00 driving". */
const readChanges = (...days: string[]): Change[] =>
  days.flatMap(day =>
    day
      .slice(6)
      .split(', ')
      .map((item): Change => {
        const [time, status] = item.split(' ')
        return [at(`${day.slice(0, 5)}T${time}`).epochMilliseconds, status as Change[1]]
      }),
  )

const plainDays = readChanges(
  '01-16 06:00 on, 07:00 driving, 11:00 off, 12:00 driving, 17:00 on, 18:00 off',
  '01-17 06:00 on, 06:30 driving, 15:00 on, 15:20 driving, 20:30 off',
)
const splitDays = readChanges(
  '02-06 06:00 on, 07:00 driving, 12:00 off, 15:00 driving, 19:00 sleeper',
  '02-07 02:00 driving, 09:30 off',
)

function takeSnapshot(changes: Change[], time: Temporal.Instant) {
  const past = changes.filter(([start]) => start <= time.epochMilliseconds)
  return HOSSnapshot.fromDailyLog(makeLogs(past, time.epochMilliseconds).at(-1)!, time)
}

test.each([
  ['01-17T18:30', '01-17T18:30', [-2400, 5400, 167400, -13200]],
  ['01-17T18:30', '01-17T20:30', [-9600, -1800, 160200, -20400]],
  ['01-17T22:00', '01-17T22:00', [-9600, -7200, 160200, 28800]],
  ['02-06T16:00', '02-06T16:00', [18000, 25200, 226800, 25200]],
  ['02-07T04:00', '02-07T04:00', [18000, 28800, 208800, 21600]],
])('a snapshot of %s leaves these times at %s', (taken, rolledTo, expected) => {
  const changes = taken < '02' ? plainDays : splitDays
  const hos = HOS.fromSnapshot(takeSnapshot(changes, at(taken)), at(rolledTo))
  expect([
    hos.shiftDrivingTimeRemaining,
    hos.shiftTimeRemaining,
    hos.cycleOnDutyTimeRemaining,
    hos.timeAfter30MinuteBreakRemaining,
  ]).toEqual(expected)
})

test('more', () => {
  const hos = HOS.fromSnapshot(takeSnapshot(plainDays, at('01-17T18:30')), at('01-17T18:30'))
  expect(hos).toMatchObject({
    minCycleStartDate: '2024-01-10',
    cycleRestartDate: '2024-01-16',
    timeToBreakRemaining: -13200,
    cappedDrivingTimeRemaining: -2400,
  })
  const hos2 = HOS.fromSnapshot(takeSnapshot(splitDays, at('02-06T16:00')), at('02-06T16:00'))
  expect(hos2.withoutPendingDeduction?.shiftTimeRemaining).toBe(14400)
})
