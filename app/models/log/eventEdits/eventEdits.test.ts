/*
 * Checks which edits to a day's duty statuses are accepted and what list of events each one leaves
 * behind. Most cases are rows of text: `makeDay` turns a short notation into a real daily log and
 * its event list, a step calls one of the edit functions on that day, and `show` applies the
 * returned edit and prints the list for comparison. A refusal is a plain string and passes through
 * `show` unchanged. Cases that depend on the clock, on logging without an ELD, on special use
 * types or on the nearest event have their own tests at the end.
 */
import { DailyLogLock } from 'app/models/log/DailyLogParts'
import { convertDailyLog, sortLogEntries } from 'app/models/log/dailyLogUtils'
import { DutyStatusChange, UseTypeChange } from 'app/models/log/ELDEvents'
import { EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { chicago, makeLogs } from 'simulation/testing/hosLogs'
import { expect, test, vi } from 'vitest'
import {
  deleteLogEntry,
  type EditedDay,
  type EventEdit,
  findNearestEvent,
  updateLogEntries,
  updateSpecialUseTypeLogEntry,
} from '.'

/**
 * The day lies in the past, so entries on it aren't refused as future ones unless a test sets both
 * clocks back.
 */
const date = '2024-05-01'
/**
 * The fixed offset is Chicago's in May, which fits the carrier settings that `makeDay` puts into
 * the log. `show` prints times with the same offset.
 */
const at = (time: string) => Temporal.Instant.from(`${date}T${time}-05:00`)

type Step = (day: EditedDay) => EventEdit | string

/**
 * Creates a day that starts off duty, with events such as "08:00 D3" and "07:59:59.9 U1": a duty
 * status and a use type, with their codes. "A3" was entered by the driver, "N3" is unidentified.
 * "09:00 L10:00" is a lock that lasts until 10:00.
 */
function makeDay(text: string): EditedDay {
  const entries = text.split(', ').map(entry => entry.split(' '))
  // Locks are filtered out before numbering, so they take up neither a sequence number nor an
  // index. In "08:00 L10:00, 11:00 D4", the event at 11:00 has index 0.
  const eldEvents = entries
    .filter(([, code]) => code[0] !== 'L')
    .map(([time, code], index) => {
      // Only "U" makes a use type. "D", "A" and "N" are all duty statuses and differ just in their
      // origin and in whether they are unidentified.
      const Event = code[0] === 'U' ? UseTypeChange : DutyStatusChange
      // Anything but "A" counts as recorded automatically. That is why "D3" is driving that edits
      // must not touch, while "A3" can be split by a new entry.
      return new Event({
        sequenceNo: index + 1,
        eventCode: Number(code.slice(1)),
        eventDateTime: at(time),
        eventRecordOrigin:
          code[0] === 'A' ? EventRecordOrigin.DriverEdit : EventRecordOrigin.Automatic,
        isUnidentified: code[0] === 'N',
      })
    })
  const locks = entries
    .filter(([, code]) => code[0] === 'L')
    .map(
      ([from, to]) =>
        new DailyLogLock({ isActive: true, startTime: at(from), endTime: at(to.slice(1)) }),
    )
  const [empty] = makeLogs([[at('00:00').epochMilliseconds, 'off']], at('23:00').epochMilliseconds)
  // Locks are looked up in `logs` while the events come from the converted log, so both must be
  // built from this same clone.
  const logs = [empty.clone({ eldEvents, locks, carrier: empty.carrier.clone(chicago) })]
  const log = convertDailyLog(logs[0], { all: logs })
  // Tokens are positions in the list and start at 0, unlike the sequence numbers, which start at
  // 1. The length of the list is therefore the first free token, and some tests pass tokens as
  // plain numbers.
  const events = log.dutyStatusEvents.map((event, token) => ({ ...event, token }))
  return {
    events,
    nextToken: events.length,
    log,
    logs,
    isELogging: false,
    now: Temporal.Now.instant(),
  }
}

/**
 * `show` prints neither location nor notes, so these values don't appear in the expected texts.
 */
const entry = { location: 'TX Waco', notes: 'Break' }
/**
 * The null token asks for a new event instead of a change to an existing one.
 */
const insert =
  (time: string, dutyStatus: 'onDuty' | 'offDuty'): Step =>
  day =>
    updateLogEntries(day, null, at(time), { ...entry, dutyStatus })
/** Moves the event at an index of the list, or only changes its status. */
const update =
  (index: number, time: string, dutyStatus?: 'onDuty' | 'sleeperBerth'): Step =>
  day => {
    const event = day.events.at(index)!
    // Without a status the event keeps its own, and with an empty time it stays where it is.
    // `update(0, '')` thus changes only location and notes, which is allowed even for recorded
    // driving.
    const values = { ...entry, dutyStatus: dutyStatus ?? event.dutyStatus }
    return updateLogEntries(day, event.token, time ? at(time) : event.time, values)
  }
const remove =
  (index: number): Step =>
  day =>
    deleteLogEntry(day, day.events.at(index)!.token)

/**
 * Returns the list after the step, with the tokens of new events, or the reason why the step is
 * refused.
 */
function show(day: EditedDay, edit: EventEdit | string) {
  if (typeof edit === 'string') return edit
  // An edit only describes the difference from the list, so it is applied here by token. The day
  // itself isn't changed, which lets a test try several steps on the same day.
  const kept = day.events
    .filter(({ token }) => !edit.removed.some(event => event.token === token))
    .map(event => (event.token === edit.edited?.token ? edit.edited : event))
  // Inserted events are appended first, so the list has to be sorted again before it is printed.
  const events = sortLogEntries([...kept, ...edit.inserted]).map(event => {
    // Drops the seconds only if they are zero: "08:00:00" becomes "08:00", but "11:59:59.9" and
    // "09:00:03" stay as they are.
    const time = `${event.time.toZonedDateTimeISO('-05:00').toPlainTime()}`.replace(/:00$/, '')
    const token = event.token < day.nextToken ? '' : ` #${event.token}`
    return `${time} ${event.isUnidentified ? 'unidentified ' : ''}${event.dutyStatus}${token}`
  })
  return `${edit.removesOthers ? 'Proceed? ' : ''}${events.join(', ')}`
}

/**
 * It has no token suffix, so a match also shows that the original event was kept and not replaced
 * by a new one.
 */
const conveyance = '12:00 personalConveyance'

// Each row has a name, the events of the day, the step, and the resulting list or refusal. In the
// first row, "12:00 U1" has token 0 and the day is off duty. Being on duty from 11:00 would
// otherwise carry over into the personal conveyance at 12:00, so an off-duty event is inserted a
// tenth of a second before it. That event takes token 1 and the entry itself token 2. The rows
// about short distances fix the limit: 2 seconds after another event is refused, exactly 3 is
// accepted.
test.each<[string, string, Step, string]>([
  [
    'personal conveyance still starts on its own duty status if an event is inserted before it',
    '12:00 U1',
    insert('11:00', 'onDuty'),
    `11:00 onDuty #2, 11:59:59.9 offDuty #1, ${conveyance}`,
  ],
  [
    'unidentified driving stays in the list if an event is inserted before it',
    '11:30 N3, 12:00 U1',
    insert('11:00', 'onDuty'),
    `11:00 onDuty #3, 11:30 unidentified driving, 11:59:59.9 offDuty #2, ${conveyance}`,
  ],
  [
    'an event cannot be inserted less than three seconds after another one',
    '09:00 U0',
    insert('09:00:02', 'onDuty'),
    'insertOverlapsExistingEvent',
  ],
  [
    'an event can be inserted three seconds after another one',
    '09:00 D1',
    insert('09:00:03', 'onDuty'),
    '09:00 offDuty, 09:00:03 onDuty #1',
  ],
  [
    'an event cannot be inserted into recorded driving',
    '08:00 D3',
    insert('09:00', 'offDuty'),
    'insertAffectsEldDrivingTime',
  ],
  [
    'an event can be inserted into driving that the driver has entered',
    '08:00 A3',
    insert('09:00', 'offDuty'),
    '08:00 driving, 09:00 offDuty #1',
  ],
  [
    'an event cannot be inserted into personal conveyance',
    '08:00 U1, 08:00:00.1 D1',
    insert('09:00', 'onDuty'),
    'insertAffectsYMPC',
  ],
  [
    'an event can be inserted after personal conveyance that a power cycle has ended',
    '08:00 U1, 08:00:00.1 D1, 10:00 U0',
    insert('11:00', 'onDuty'),
    '08:00 personalConveyance, 08:00:00.1 personalConveyance, 10:00 offDuty, 11:00 onDuty #3',
  ],
  [
    'an event cannot be inserted into locked time',
    '08:00 L10:00, 11:00 D1',
    insert('09:00', 'onDuty'),
    'eventTimeLocked',
  ],

  [
    'the status of an event can be changed',
    '08:00 D4, 12:00 D1',
    update(0, '', 'sleeperBerth'),
    '08:00 sleeperBerth, 12:00 offDuty',
  ],
  [
    'personal conveyance still starts on its own duty status if the status before it is changed',
    '08:00 D1, 12:00 U1',
    update(0, '', 'onDuty'),
    `08:00 onDuty, 11:59:59.9 offDuty #2, ${conveyance}`,
  ],
  [
    'the status of recorded driving cannot be changed',
    '08:00 D3',
    update(0, '', 'onDuty'),
    'changeEldDrivingEvent',
  ],
  ['a note can be added to recorded driving', '08:00 D3', update(0, ''), '08:00 driving'],
  [
    'the duty status on which personal conveyance starts cannot be changed',
    '08:00 D1, 08:00:01 U1',
    update(0, '', 'onDuty'),
    'timeChangeAffectsYMPCTime',
  ],

  [
    'a move over other events removes them if the driver agrees',
    '08:00 D4, 09:00 D1, 10:00 D4',
    update(2, '08:30'),
    'Proceed? 08:00 onDuty, 08:30 onDuty',
  ],
  [
    'a move over unidentified driving keeps that driving',
    '08:00 D4, 09:10 N3, 09:20 N4, 10:00 D1',
    update(3, '08:30'),
    '08:00 onDuty, 08:30 offDuty, 09:10 unidentified driving, 09:20 unidentified onDuty',
  ],
  [
    'personal conveyance still starts on its own duty status if the event before it is moved and changed',
    '08:00 D4, 10:00 D1, 12:00 U1',
    update(1, '09:00', 'onDuty'),
    `08:00 onDuty, 09:00 onDuty, 11:59:59.9 offDuty #3, ${conveyance}`,
  ],
  [
    'recorded driving cannot be moved',
    '08:00 D3, 12:00 D4',
    update(0, '09:00'),
    'changeEldDrivingEvent',
  ],
  [
    'an event cannot be moved over personal conveyance',
    '08:00 D4, 09:00 U1, 09:00:00.1 D1, 10:00 U0, 11:00 D4',
    update(4, '08:30'),
    'timeChangeAffectsYMPCTime',
  ],
  [
    'an event cannot be moved over recorded driving',
    '08:00 D3, 09:00 D4, 10:00 D1',
    update(2, '07:00'),
    'timeChangeAffectsEldDrivingTime',
  ],
  [
    'an event cannot be moved to the start of recorded driving',
    '08:00 D4, 09:00 D3',
    update(0, '09:00'),
    'timeChangeAffectsEldDrivingTime',
  ],
  [
    'the end of recorded driving cannot be moved',
    '08:00 D3, 09:00 D4',
    update(1, '09:30'),
    'timeChangeAffectsEldDrivingTime',
  ],
  [
    'an event cannot be moved into locked time',
    '08:00 L10:00, 11:00 D4',
    update(0, '09:00'),
    'eventTimeLocked',
  ],

  [
    'an event before another status can be deleted',
    '08:00 D4, 09:00 D1',
    remove(0),
    '09:00 offDuty',
  ],
  [
    'personal conveyance still starts on its own duty status if the event before it is deleted',
    '08:00 D4, 09:00 D1, 12:00 U1',
    remove(1),
    `08:00 onDuty, 11:59:59.9 offDuty #3, ${conveyance}`,
  ],
  [
    'the end of recorded driving cannot be deleted',
    '08:00 D3, 09:00 D4',
    remove(1),
    'deleteAffectsEldDrivingTime',
  ],
  ['recorded driving cannot be deleted', '08:00 D3', remove(0), 'deleteEldDrivingEvent'],
  [
    'the duty status on which personal conveyance starts cannot be deleted',
    '08:00 D4, 09:00 D1, 09:00:01 U1',
    remove(1),
    'deleteAffectsYMPC',
  ],
  [
    'the end of personal conveyance cannot be deleted',
    '08:00 U1, 08:00:00.1 D1, 09:00 U0, 09:00:00.1 D4',
    remove(3),
    'deleteAffectsYMPC',
  ],
  [
    'the end of personal conveyance cannot be moved',
    '08:00 U1, 08:00:00.1 D1, 09:00 U0, 09:00:00.1 D4',
    update(3, '09:30'),
    'timeChangeAffectsYMPCTime',
  ],
  [
    'an event can be moved to after personal conveyance that a power cycle has ended',
    '08:00 U1, 10:00 U0, 11:00 D4',
    update(2, '10:30'),
    '08:00 personalConveyance, 10:00 offDuty, 10:30 onDuty',
  ],
  [
    'an event cannot be moved into personal conveyance that a power cycle has ended',
    '08:00 U1, 10:00 U0, 11:00 D4',
    update(2, '09:30'),
    'timeChangeAffectsYMPCTime',
  ],
  [
    'an event after personal conveyance that a power cycle has ended can be deleted',
    '08:00 U1, 10:00 U0, 11:00 D4',
    remove(2),
    '08:00 personalConveyance, 10:00 offDuty',
  ],
])('%s', (_, events, step, expected) => {
  const day = makeDay(events)
  expect(show(day, step(day))).toBe(expected)
})

// Uses the real clock, which the log and the phone share here, so five minutes ahead is in the
// future for both. The rule holds for a new entry as well as for a move.
test('an event cannot be entered for later today', () => {
  const time = Temporal.Now.instant().add({ minutes: 5 })
  const values = { ...entry, dutyStatus: 'onDuty' } as const
  const day = makeDay('08:00 D4')
  expect(updateLogEntries(day, null, time, values)).toBe('pastCurrentTime')
  expect(updateLogEntries(day, 0, time, values)).toBe('pastCurrentTime')
})

test.each([
  { log: '09:40', phone: '10:00' },
  { log: '10:00', phone: '09:40' },
])(
  'the latest time for an entry is 10:00 if the log is at $log and the phone at $phone',
  clocks => {
    vi.useFakeTimers({ toFake: ['Date'], now: at(clocks.phone).epochMilliseconds })
    // `makeDay` takes the log's time from the phone, so it is replaced to let the two clocks
    // differ. A time is refused only if it is after both of them, so the later clock decides, and
    // its exact time is still accepted.
    const day = { ...makeDay('08:00 D4'), now: at(clocks.log) }
    expect(insert('10:00:01', 'offDuty')(day)).toBe('pastCurrentTime')
    expect(show(day, insert('10:00', 'offDuty')(day))).toBe('08:00 onDuty, 10:00 offDuty #1')
    vi.useRealTimers()
  },
)

test('an entry made while the clock was ahead can be deleted, even after recorded driving', () => {
  const day = makeDay('08:00 D3, 11:00 A4, 11:40 A1')
  vi.useFakeTimers({ toFake: ['Date'], now: at('10:00').epochMilliseconds })
  // At 10:00 the entry is an hour ahead, which is enough to skip the other rules. The entry at
  // 11:40 is ahead, too, but not close to the deleted one, so it stays.
  expect(show(day, remove(1)(day))).toBe('08:00 driving, 11:40 offDuty')
  vi.setSystemTime(at('10:30').epochMilliseconds)
  // Now the entry is only half an hour ahead and is treated like any other. It ends the recorded
  // driving from 08:00, so it can't be deleted.
  expect(remove(1)(day)).toBe('deleteAffectsEldDrivingTime')
  vi.useRealTimers()
})

// The same insertion into "08:00 D3" is refused in the table above, where `isELogging` is false.
test('a driver who logs without an ELD can edit all driving', () => {
  const day = { ...makeDay('08:00 D3'), isELogging: true }
  expect(show(day, insert('09:00', 'offDuty')(day))).toBe('08:00 driving, 09:00 offDuty #1')
})

test('personal conveyance can become a yard move, but only at the same time', () => {
  const day = makeDay('08:00 U1, 08:00:00.1 D1')
  // Takes the time of the second event, 08:00:00.1, because the step addresses token 1 and any
  // other time would count as a move.
  const [, { time }] = day.events
  const values = { location: '', notes: 'To dock 4', dutyStatus: 'yardMove' } as const
  // Use type 2 is a yard move and status 4 is on duty, so both codes change together. The
  // coordinates depend on the location: they are null if it is empty and "M" if one is entered.
  expect(updateSpecialUseTypeLogEntry(day, 1, time, values)).toMatchObject({
    edited: { dutyStatus: 'yardMove', eventCodes: { type: 2, status: 4 }, latitude: null },
  })
  expect(
    updateSpecialUseTypeLogEntry(day, 1, time, { ...values, location: 'TX Waco' }),
  ).toMatchObject({ edited: { latitude: 'M', longitude: 'M', dxSinceLastFix: 0 } })
  expect(updateSpecialUseTypeLogEntry(day, 1, at('09:00'), values)).toBe('changeYMPCEventTime')
})

// 08:00:40 is 40 seconds from the first event and 20 from the second, so the second wins. 08:00:30
// is equally far from both, and the earlier one is returned. 07:59:01 is 59 seconds away and still
// counts, but 08:02 is a full minute after the last event, so nothing is found.
test.each([
  ['08:00:40', 1],
  ['08:00:30', 0],
  ['07:59:01', 0],
  ['08:02', undefined],
])('the event nearest to %s is found if it is less than a minute away', (time, token) => {
  const { events } = makeDay('08:00 D4, 08:01 D1')
  expect(findNearestEvent(events, at(time))?.token).toBe(token)
})
