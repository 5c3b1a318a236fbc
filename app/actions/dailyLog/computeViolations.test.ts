/*
 * Runs the violation computation against a log book and compares what it records with limits
 * worked out by hand. Days are written as short texts, which `record()` turns into numbered duty
 * status events. `compute()` then sets the clock, runs the computation twice and returns the
 * events that were added. The clock and the store are shared by the steps of a test, so each step
 * builds on the logs and violations left by the previous one. The last test replaces the fixed
 * days with generated ones and compares the records with the findings themselves.
 */
import { SET_USER } from 'app/actions/profile/types'
import { EventCode } from 'app/models/log/eldEventCodes'
import { findViolations } from 'app/models/log/violations'
import { getEditableLogs } from 'app/models/log/violations/editableLogs'
import { ELDEvents, type User, type Violation } from 'app/models/ModelRegistry'
import { saveChangedDailyLogs } from 'app/services/localStorage/dailyLogs'
import { type LogBook, openLogBook } from 'simulation/testing/logBook'
import { createRandom } from 'simulation/testing/random'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { computeViolations, editHeaderFields, loadDailyLog, updateDailyLogs } from '.'

const timezone = 'America/Chicago'
const { OffDuty, SleeperBerth, Driving, OnDuty } = EventCode.DutyStatusChange
/**
 * The words allowed in the day texts. The generated test picks from these keys too, so a new one
 * changes its sequence of statuses.
 */
const codes: Record<string, number> = {
  off: OffDuty,
  sleeper: SleeperBerth,
  driving: Driving,
  on: OnDuty,
}

// Only `Date` is faked. Timers stay real, so that asynchronous work can still finish while the
// clock stands still.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Takes the text as wall-clock time in `timezone`, so 06:00 in January is 12:00 UTC.
 */
const at = (text: string) => Temporal.PlainDateTime.from(text).toZonedDateTime(timezone).toInstant()

/**
 * Opens the log book of a driver under the federal rules, with statuses such as "2024-01-16 06:00
 * on, 07:00 driving".
 */
async function openWith(...days: string[]) {
  const book = await openLogBook()
  await changeDriver(book, { vehicleType: 'property', dutyCycleType: '70/8' })
  await record(book, ...days)
  return book
}

/**
 * Changes the user in the store only. Logs that already exist aren't touched, and the new settings
 * count from the next `compute()`.
 */
const changeDriver = ({ dispatch, getState }: LogBook, changes: Partial<User>) =>
  dispatch({ type: SET_USER, user: getState().user!.clone(changes) })

/**
 * Adds all the days in one transaction. A text with only a date creates a log without statuses,
 * and a date whose log exists gets further events.
 */
const record = ({ dispatch }: LogBook, ...days: string[]) =>
  dispatch(
    updateDailyLogs(updater => {
      for (const day of days) {
        const date = day.slice(0, 10)
        updater.getOrCreateDailyLogForDate(date)
        // The leading space keeps the date out of the match, and the comma is left over. " 06:00
        // on, 07:00 driving" gives "06:00" with "on", then "07:00" with "driving".
        for (const [, time, status] of day.matchAll(/ (\S+) (\w+)/g)) {
          const event = new ELDEvents.DutyStatusChange({
            eventCode: codes[status],
            eventDateTime: at(`${date}T${time}`),
            eventRecordOrigin: 1,
            latitude: 30,
            longitude: -97,
          })
          // Sequence numbers follow the order of the texts, not the times. The expected values
          // below refer to events by these numbers.
          updater.addEldEvent(date, event)
        }
      }
    }),
  )

/**
 * Computes the violations at a time, and then again. The second time must find nothing to record.
 */
async function compute({ dispatch, getLogs, getEvents }: LogBook, time: string) {
  // The clock must be set first, because open violations and the current shift depend on the time
  // of the computation.
  vi.setSystemTime(at(time).epochMilliseconds)
  const before = await getEvents()
  await dispatch(computeViolations())
  const logs = getLogs()
  await dispatch(computeViolations())
  // Compares by identity. Each added event replaces the array of logs, so the same array means
  // that the second run added nothing.
  expect(getLogs()).toBe(logs)
  // New events come after the existing ones, so the rest of the list is what the first run
  // recorded.
  const events = (await getEvents()).slice(before.length)
  return events.map(({ date, type, payload }) => {
    const { instanceId, isCleared } = payload as Violation
    return [date, type, instanceId, ...(isCleared ? ['cleared'] : [])].join(' ')
  })
}

const timeOf = (time: Temporal.Instant | null) =>
  time ? `${time.toZonedDateTimeISO(timezone).toPlainTime()}`.slice(0, 5) : 'open'

/** Describes the active violations in a log, except for those about its form. */
const describe = ({ getState }: LogBook, date: string) =>
  getState()
    .dailyLogs.byDate[date].violations.filter(v => !v.isCleared && v.type !== 'FORM_MANNER')
    .map(({ type, subtype, startTime, endTime, eldEventSeqNo }) =>
      [type, subtype, timeOf(startTime), timeOf(endTime), eldEventSeqNo].join(' ').trim(),
    )
    .sort()

/**
 * The first day has 9 hours of driving within 12 hours and an hour off between, so it breaks no
 * driving limit. The 12 hours off after it start a new shift.
 */
const plainDays = [
  '2024-01-16 06:00 on, 07:00 driving, 11:00 off, 12:00 driving, 17:00 on, 18:00 off',
  '2024-01-17 06:00 on, 06:30 driving, 15:00 on, 15:20 driving, 20:30 off',
]

test('violations of three kinds are recorded on a plain day', async () => {
  const book = await openWith(...plainDays)
  const events = await compute(book, '2024-01-17T22:00')
  const ids = (date: string, count: number) =>
    Array.from({ length: count }, (_, i) => `${date} ADD_VIOLATION ${date}:${i + 1}`)
  // The second day has the seven entries described below and two about its form. The first day's
  // three are all about its form.
  expect(events).toEqual([...ids('2024-01-16', 3), ...ids('2024-01-17', 9)])
  // Driving from 06:30 reaches 8 hours at 14:30, and the 20 minutes on duty at 15:00 are too short
  // for a break. The 8.5 hours driven by 15:00 leave 2.5 of 11, used up at 17:50. The shift began
  // at 06:00, so its 14 hours end at 20:00. The break warning ends at 21:00, after 30 minutes off,
  // while the other two stay open until a longer rest.
  expect(describe(book, '2024-01-17')).toEqual([
    'HOS_VIOLATION BREAK_NOT_TAKEN 14:30 15:00 8',
    'HOS_VIOLATION BREAK_NOT_TAKEN 15:20 20:30 10',
    'HOS_VIOLATION SHIFT_DRIVE_TIME_EXCEEDED 17:50 20:30 10',
    'HOS_VIOLATION SHIFT_TIME_EXCEEDED 20:00 20:30 10',
    'HOS_WARNING BREAK_NOT_TAKEN 14:30 21:00',
    'HOS_WARNING SHIFT_DRIVE_TIME_EXCEEDED 17:50 open',
    'HOS_WARNING SHIFT_TIME_EXCEEDED 20:00 open',
  ])
  expect(book.getState().hos.shifts).toHaveLength(2)
})

test('a violation that has lost its ID does not hide others', async () => {
  const book = await openWith(...plainDays)
  const { db, dispatch, getLogs, getState } = book
  await compute(book, '2024-01-17T22:00')
  await db.dispatch(saveChangedDailyLogs(getState().user!.id!, getLogs()))
  // Changes the stored row, since the ID can't get lost through the updater. The quotes are part
  // of the search text, so the ID becomes a JSON null and longer IDs such as "2024-01-17:21" don't
  // match.
  await db.dispatch(tx =>
    tx.executeSql(`UPDATE dailyLog SET violations = replace(violations, '"2024-01-17:2"', 'null')`),
  )
  await dispatch(loadDailyLog())
  // Eight hours of driving from 08:00 end at 16:00, so a new violation is due on a day after the
  // damaged entry.
  await record(book, '2024-01-18 08:00 driving, 17:00 off')
  await compute(book, '2024-01-18T18:00')
  expect(describe(book, '2024-01-18').join()).toContain('HOS_VIOLATION BREAK_NOT_TAKEN 16:00 17:00')
})

// In both cases 3 hours off and 7 in the sleeper berth make up a 10-hour rest, and driving counts
// from the end of the first part. In the first case, 4 hours from 15:00 leave 7 after 02:00, so
// the limit is reached at 09:00. In the second, 8:45 hours from 14:00 leave 2:15 after 05:45, and
// driving stops at 07:00, an hour before the limit.
test.each([
  [
    '2024-02-06 06:00 on, 07:00 driving, 12:00 off, 15:00 driving, 19:00 sleeper',
    '2024-02-07 02:00 driving, 09:30 off',
    [
      'HOS_VIOLATION SHIFT_DRIVE_TIME_EXCEEDED 09:00 09:30 6',
      'HOS_WARNING SHIFT_DRIVE_TIME_EXCEEDED 09:00 open',
    ],
  ],
  [
    '2024-02-06 10:00 on, 11:00 off, 14:00 driving, 22:45 sleeper',
    '2024-02-07 05:45 driving, 07:00 off',
    [],
  ],
])('violations account for a split break after %s', async (firstDay, secondDay, expected) => {
  const book = await openWith(firstDay, secondDay)
  await changeDriver(book, { splitBerthEnabled: true })
  await compute(book, '2024-02-07T10:00')
  expect(describe(book, '2024-02-07')).toEqual(expected)
})

test('a violation over midnight ends in both of its logs, or is replaced by another one', async () => {
  // The shift's 14 hours end at 22:00. The limits for the break and for driving time pass at 19:30
  // and 22:30, so three violations are open at midnight.
  const book = await openWith('2024-01-16 08:00 on, 11:30 driving', '2024-01-17')
  await compute(book, '2024-01-17T00:10')
  const violation = 'HOS_VIOLATION SHIFT_TIME_EXCEEDED 22:00'
  expect(describe(book, '2024-01-16')).toContain(`${violation} open 2`)
  expect(describe(book, '2024-01-17')).toContain(`${violation} open 2`)

  await record(book, '2024-01-17 01:00 off')
  const ended = await compute(book, '2024-01-17T01:10')
  // Each of the three violations has an entry in both logs, and each entry gets the end time.
  expect(ended).toHaveLength(6)
  expect(new Set(ended.map(event => event.split(' ')[1]))).toEqual(new Set(['UPDATE_VIOLATION']))
  expect(describe(book, '2024-01-16')).toContain(`${violation} 01:00 2`)

  // Being on duty from midnight ends the driving there, so the violations no longer reach into the
  // second day.
  await record(book, '2024-01-17 00:00 on')
  const moved = await compute(book, '2024-01-17T01:20')
  expect(describe(book, '2024-01-16')).toContain(`${violation} 00:00 2`)
  expect(describe(book, '2024-01-17').filter(text => text.startsWith('HOS_VIOLATION'))).toEqual([])
  expect(moved.filter(event => event.endsWith('cleared'))).toHaveLength(6)

  // This is event 5, at the same time as event 4, and it takes effect instead. The violation
  // starts again at midnight under the new number.
  await record(book, '2024-01-17 00:00 driving')
  await compute(book, '2024-01-17T01:30')
  expect(describe(book, '2024-01-17')).toContain('HOS_VIOLATION SHIFT_TIME_EXCEEDED 00:00 01:00 5')
})

test('revised rules apply from the time of their revision', async () => {
  // The break used to be due 8 hours after the previous one. Since the revision, it is due after 8
  // hours of driving.
  const book = await openWith(
    '2020-09-28 08:00 on, 15:00 driving, 23:59 on',
    '2020-09-29 02:00 driving',
  )
  await compute(book, '2020-09-29T03:00')
  // The old rule counts from 08:00, so the break is due at 16:00. Its violation stops at 23:00,
  // which is midnight in US Eastern time, and the revised rule takes over: driving since 15:00 has
  // just reached 8 hours. The revised rule also accepts time on duty as a break, so the warning
  // ends 30 minutes after 23:59.
  expect(describe(book, '2020-09-28').filter(text => text.includes('BREAK'))).toEqual([
    'HOS_VIOLATION BREAK_NOT_TAKEN 16:00 23:00 2',
    'HOS_VIOLATION BREAK_NOT_TAKEN 23:00 23:59 2',
    'HOS_WARNING BREAK_NOT_TAKEN 16:00 23:00',
    'HOS_WARNING BREAK_NOT_TAKEN 23:00 00:29',
  ])
  const revisions = book.getLogs()[0].violations.map(violation => violation.hosRulesRevision)
  expect(new Set(revisions)).toEqual(new Set([null, '2020-09-29_FMCSA']))
})

test('an exempt driver only gets violations about the form of the log', async () => {
  const book = await openWith(...plainDays)
  await changeDriver(book, { exemptFromHosRules: true })
  expect(await compute(book, '2024-01-17T22:00')).toHaveLength(5)
  // Filling in both fields clears the two entries of this day. The three of the day before stay as
  // they are.
  await book.dispatch(editHeaderFields('2024-01-17', { trailerInfo: '7', shippingInfo: 'Bill' }))
  expect(await compute(book, '2024-01-17T22:00')).toEqual([
    '2024-01-17 UPDATE_VIOLATION 2024-01-17:1 cleared',
    '2024-01-17 UPDATE_VIOLATION 2024-01-17:2 cleared',
  ])
})

// A violation that is recorded incorrectly would be recorded again in every run, and each run would
// start the next one.
test.each([
  ['property', '70/8'],
  ['passenger', '60/7'],
])('violations of a %s driver are recorded only once', async (vehicleType, dutyCycleType) => {
  // The fixed seed gives the same statuses and steps in every run, so a failure can be repeated.
  const random = createRandom(7)
  const book = await openWith('2024-03-04')
  await changeDriver(book, { vehicleType, dutyCycleType })
  let time = at('2024-03-04T05:00')
  for (let round = 0; round < 60; round++) {
    const [date, clock] = `${time.toZonedDateTimeISO(timezone).toPlainDateTime()}`.split('T')
    await record(book, `${date} ${clock} ${random.pick(Object.keys(codes))}`)
    // The odd milliseconds keep times off whole minutes, so a loss of precision in recording would
    // show up as a difference.
    time = time.add({ minutes: random.pick([20, 90, 200, 500, 900]), milliseconds: 123 })
    await compute(book, `${time.toZonedDateTimeISO(timezone).toPlainDateTime()}`)
    // Reloads in rounds 0, 20 and 40, so that later rounds work with violations read back from
    // storage.
    if (round % 20 === 0) await book.dispatch(loadDailyLog())
  }

  const { user, carrier } = book.getState()
  // Uses the time of the last `compute()`. With a later one, the findings could differ from what
  // was recorded.
  const { findings } = findViolations(book.getLogs(), carrier!, user!, time)
  const inForce = getEditableLogs(book.getLogs())
    .flatMap(log => log.violations)
    .filter(violation => !violation.isCleared)
  // A violation over midnight is in two logs under one ID. The map keeps it once, as the findings
  // do.
  const recorded = new Map(inForce.map(violation => [violation.instanceId, violation]))
  // A missing end becomes infinity, so that an open violation compares equal to an open finding.
  const describeSpan = (subtype: string | null, start: number, end = Number.POSITIVE_INFINITY) =>
    `${subtype} ${start} ${end}`
  expect(
    Array.from(recorded.values(), ({ subtype, startTime, endTime }) =>
      describeSpan(subtype, startTime.epochMilliseconds, endTime?.epochMilliseconds),
    ).sort(),
  ).toEqual(findings.map(({ subtype, start, end }) => describeSpan(subtype, start, end)).sort())
})
