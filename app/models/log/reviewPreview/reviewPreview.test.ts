/*
 * Checks how a driver's log looks once assigned driving or the carrier's edits have been accepted.
 * Small builders create events, daily logs and change requests, and `review` converts them and
 * gives the requests of a case the same decision. The converted days and issues then go to the
 * functions under test, and the resulting days are compared as short texts or lists of statuses.
 * Sequence numbers tie a request to the events it is about, so they have to agree within a case.
 */
import {
  type ConvertedDailyLog,
  convertChangeRequest,
  convertDailyLog,
} from 'app/models/log/dailyLogUtils'
import {
  type ChangeRequest,
  ChangeRequests,
  DailyLog,
  type ELDEvent,
  ELDEvents,
} from 'app/models/ModelRegistry'
import { expect, test } from 'vitest'
import { assignAcceptedEvents, getRequestedEvent, mergeAcceptedEventEdits } from '.'

const { DutyStatusChange, UseTypeChange } = ELDEvents

type EventValues = Partial<ELDEvent>
/**
 * The types are taken from the functions' own parameters, so the casts below follow any change of
 * the signatures.
 */
type Assignments = Parameters<typeof assignAcceptedEvents>[1]
type Edits = Parameters<typeof mergeAcceptedEventEdits>[1]

/**
 * The day is put after a literal 0, so only the days 1 to 9 give a valid date.
 */
const at = (time: string, day = 5) => Temporal.Instant.from(`2024-03-0${day}T${time}-06:00`)
const recorded = { eventRecordOrigin: 1 }
/**
 * In the expected texts, the codes 1 to 4 appear as offDuty, sleeperBerth, driving and onDuty.
 * `values` is spread last so that it can replace the defaults: `chosen` changes the origin, and an
 * `eventDateTime` moves the event to another day.
 */
const status = (sequenceNo: number, time: string, eventCode: number, values: EventValues = {}) =>
  new DutyStatusChange({ ...recorded, sequenceNo, eventCode, eventDateTime: at(time), ...values })
/**
 * Code 1 starts personal conveyance, 2 starts a yard move, and 0 ends either of them.
 */
const use = (sequenceNo: number, time: string, eventCode: number) =>
  new UseTypeChange({ ...recorded, sequenceNo, eventCode, eventDateTime: at(time) })

const makeLog = (day: number, eldEvents: ELDEvent[]) => {
  // A log ends at the midnight at which the next one starts, so consecutive days leave no gap.
  const [startTime, endTime] = [at('00:00', day), at('00:00', day + 1)]
  return new DailyLog({ date: `2024-03-0${day}`, startTime, endTime, eldEvents })
}

/**
 * Every request is made to affect all the given logs. The decision is added after the conversion,
 * because the functions under test read it from `status`.
 */
function review(logs: DailyLog[], requests: ChangeRequest[], decision = 'accepted') {
  const byDate = Object.fromEntries(logs.map(log => [log.date, log]))
  const affectedDates = Object.keys(byDate)
  return {
    days: logs.map(log => convertDailyLog(log)),
    issues: requests.map(request => ({
      ...convertChangeRequest(request.clone({ affectedDates }), { byDate }),
      status: decision,
    })),
  }
}

/** Returns a text such as "driving@9", with a question mark if the event is unidentified. */
const describe = ({ dutyStatusEvents }: ConvertedDailyLog) =>
  dutyStatusEvents
    .map(({ dutyStatus, time, isUnidentified }) => {
      // Hours count from midnight of day 5, whichever day is described, so 01:00 on day 6 gives
      // 25. Rounding to two decimals turns 08:59:30 into 8.99.
      const hours = (time.epochMilliseconds - at('00:00').epochMilliseconds) / 3_600_000
      return `${dutyStatus}@${Math.round(hours * 100) / 100}${isUnidentified ? '?' : ''}`
    })
    .join(' ')

const { AssignEldEvents, AssignLocalEldEvents, EditEldEvent } = ChangeRequests

/**
 * An offer refers to events by sequence number, whereas `handOver` below puts the events
 * themselves into the request.
 */
const offer = (...eldEventSeqNos: number[]) =>
  new AssignLocalEldEvents({ payload: new AssignLocalEldEvents.Payload({ eldEventSeqNos }) })
const handOver = (...eldEvents: ELDEvent[]) =>
  new AssignEldEvents({ payload: new AssignEldEvents.Payload({ eldEvents }) })
const edit = (editType: string, sourceEventSeqNo: number | null, eldEvent: ELDEvent) => {
  const payload = new EditEldEvent.Payload({ editType, sourceEventSeqNo, eldEvent })
  return new EditEldEvent({ payload })
}

const unidentified = { isUnidentified: true }
const chosen = { eventRecordOrigin: 2 }
const requested = { eventRecordStatus: 3 }

// Events 2 and 4 are the start and end of the offered drive in each row; other numbers are the
// driver's surroundings. In the second row, for example, the off-duty status chosen at 09:55
// disappears from within the drive, but decides what follows it: the end at 10:00 becomes offDuty,
// although event 4 has the code for onDuty. A question mark that remains in an expected text means
// that this event is still unidentified after the assignment.
test.each([
  [
    'replaces what was recorded at that time',
    [
      status(1, '08:00', 4),
      status(2, '09:00', 3, unidentified),
      status(3, '09:30', 2),
      status(4, '10:00', 4, unidentified),
    ],
    'onDuty@8 driving@9 onDuty@10',
  ],
  [
    'is followed by the status that the driver has chosen since its start',
    [
      status(1, '08:00', 2, chosen),
      status(2, '09:00', 3, unidentified),
      status(3, '09:55', 1, chosen),
      status(4, '10:00', 4, unidentified),
    ],
    'sleeperBerth@8 driving@9 offDuty@10',
  ],
  [
    'is followed by the status that the driver has entered where the phone saw the drive end',
    [
      status(1, '08:00', 3),
      status(3, '08:59:30', 1, chosen),
      status(2, '09:00', 3, unidentified),
      status(4, '10:00', 4, unidentified),
    ],
    'driving@8 offDuty@8.99 driving@9 offDuty@10',
  ],
  [
    'continues as the driving that the driver has entered for the time after it',
    [
      status(2, '09:00', 3, unidentified),
      status(4, '10:00', 4, unidentified),
      status(5, '10:00', 3, chosen),
      status(6, '11:00', 4, chosen),
    ],
    'driving@9 onDuty@10? driving@10 onDuty@11',
  ],
  [
    'continues after personal conveyance, whose own events stay',
    [
      status(2, '09:00', 3, unidentified),
      use(5, '09:15', 1),
      status(6, '09:15', 1),
      use(7, '09:30', 0),
      status(4, '10:00', 4, unidentified),
    ],
    'driving@9 personalConveyance@9.25 personalConveyance@9.25 offDuty@9.5 driving@9.5 onDuty@10',
  ],
  [
    'only starts when the yard move is over',
    [
      use(5, '08:00', 2),
      status(6, '08:00', 4),
      status(2, '09:00', 3, unidentified),
      use(7, '09:30', 0),
      status(4, '10:00', 4, unidentified),
    ],
    'offDuty@8 yardMove@8 driving@9? onDuty@9.5 driving@9.5 onDuty@10',
  ],
  [
    'stays driving if a yard move ends exactly when it starts',
    [
      use(5, '08:00', 2),
      status(6, '08:00', 4),
      use(7, '09:00', 0),
      status(2, '09:00', 3, unidentified),
      status(4, '10:00', 4, unidentified),
    ],
    'offDuty@8 yardMove@8 onDuty@9 driving@9 onDuty@10',
  ],
  [
    'ends off duty, and this status continues when the yard move is over',
    [
      status(2, '09:00', 3, unidentified),
      use(5, '09:30', 2),
      status(6, '09:30', 4),
      status(4, '10:00', 1, unidentified),
      use(7, '10:30', 0),
    ],
    'driving@9 yardMove@9.5 yardMove@9.5 offDuty@10 offDuty@10.5',
  ],
])('accepted unidentified driving %s', (_, events, expected) => {
  const log = makeLog(5, events)
  const { days, issues } = review([log], [offer(2, 4)])
  expect(describe(assignAcceptedEvents(days, issues as Assignments)[0])).toBe(expected)
})

test('driving past midnight changes both days, but not the day before', () => {
  const driving = status(20, '23:00', 3, requested)
  const arrival = status(21, '01:00', 4, { ...requested, eventDateTime: at('01:00', 6) })
  // This status lies between the start at 23:00 and the arrival at 01:00, so the accepted drive
  // must replace it.
  const morning = status(1, '00:30', 2, { eventDateTime: at('00:30', 6) })
  const logs = [
    makeLog(4, []),
    makeLog(5, [driving]),
    makeLog(6, [morning, arrival]),
    makeLog(7, []),
  ]
  const { days, issues } = review(logs, [handOver(driving, arrival)])
  const preview = assignAcceptedEvents(days, issues as Assignments)
  expect(preview.map(describe)).toEqual(['', 'driving@23', 'onDuty@25', ''])
  // Day 7 has no events of its own, so its onDuty can only come from the arrival on day 6.
  // Likewise, day 6 starts with the driving that began on day 5.
  expect(preview.map(day => day.initialDutyStatus)).toEqual([
    'offDuty',
    'offDuty',
    'driving',
    'onDuty',
  ])
  // Identity matters here, not just equal content, because `followDays` recognizes changed days by
  // comparing objects.
  expect(preview[0]).toBe(days[0])
  const undecided = review(logs, [handOver(driving, arrival)], 'unprocessed')
  expect(assignAcceptedEvents(days, undecided.issues as Assignments)).toEqual(days)
})

// Of the three assigned events, only the one at 09:30 adds an entry, and it reads
// personalConveyance instead of driving. The start at 09:00 and the end at 10:00 don't show up.
test('driving that the co-driver hands over counts as personal conveyance if that was in force', () => {
  const assigned = [
    status(20, '09:00', 3, requested),
    status(21, '09:30', 3, requested),
    status(22, '10:00', 4, requested),
  ]
  const log = makeLog(5, [use(1, '08:00', 1), status(2, '08:00', 1), ...assigned])
  const { days, issues } = review([log], [handOver(...assigned)])
  expect(describe(assignAcceptedEvents(days, issues as Assignments)[0])).toBe(
    'personalConveyance@8 personalConveyance@8 personalConveyance@9.5',
  )
})

// The second row swaps the requests, so the result must not depend on their order. The end at
// 11:00 is left out because the other drive lasts until 12:00.
test.each([
  [
    ['09:00', '11:00'],
    ['10:00', '12:00'],
  ],
  [
    ['10:00', '12:00'],
    ['09:00', '11:00'],
  ],
])('two overlapping drives, %s and %s, do not end each other', (...drives) => {
  // Two numbers are set aside per drive, 20 and 21 for the first and 22 and 23 for the second, so
  // that no event is mistaken for another.
  const offers = drives.map(([start, end], index) => [
    status(20 + 2 * index, start, 3, requested),
    status(21 + 2 * index, end, 4, requested),
  ])
  // The log needs its events in order of time, while `offers` keeps them grouped by drive for the
  // requests.
  const events = offers
    .flat()
    .sort((a, b) => Temporal.Instant.compare(a.eventDateTime, b.eventDateTime))
  const { days, issues } = review(
    [makeLog(5, events)],
    offers.map(offer => handOver(...offer)),
  )
  expect(describe(assignAcceptedEvents(days, issues as Assignments)[0])).toBe(
    'driving@9 driving@10 onDuty@12',
  )
})

/**
 * Unedited, this day reads "offDuty yardMove driving yardMove". The use type at 08:00 comes before
 * the on-duty status, so it still shows offDuty, and the yard move is never ended, so the status
 * at 10:00 counts as one again.
 */
const recordedDay = [
  use(1, '08:00', 2),
  status(2, '08:00', 4),
  status(3, '09:00', 3, unidentified),
  status(4, '10:00', 4),
]

// Changing event 1 to code 0 affects more than that event: without the yard move, the statuses at
// 08:00 and 10:00 both become onDuty. A deletion ignores the event that its payload carries. The
// last two rows leave the day as it was, since no event has the number 9, and 11:00 on day 6 is
// outside the log.
test.each([
  [
    'changes a status',
    edit('EDIT_EVENT', 4, status(20, '10:00', 1)),
    'offDuty yardMove driving offDuty',
  ],
  [
    'changes a use type',
    edit('EDIT_EVENT', 1, use(20, '08:00', 0)),
    'offDuty onDuty driving onDuty',
  ],
  ['deletes an event', edit('DELETE_EVENT', 4, status(20, '10:00', 4)), 'offDuty yardMove driving'],
  [
    'adds an event',
    edit('CREATE_EVENT', null, status(20, '11:00', 2)),
    'offDuty yardMove driving yardMove sleeperBerth',
  ],
  [
    'changes an event that no longer exists',
    edit('EDIT_EVENT', 9, status(20, '10:00', 1)),
    'offDuty yardMove driving yardMove',
  ],
  [
    'adds an event on another day',
    edit('CREATE_EVENT', null, status(20, '11:00', 2, { eventDateTime: at('11:00', 6) })),
    'offDuty yardMove driving yardMove',
  ],
])('the preview of a day is correct if the carrier %s', (_, request, expected) => {
  const { days, issues } = review([makeLog(5, recordedDay)], [request])
  const { dutyStatusEvents } = mergeAcceptedEventEdits(days[0], issues as Edits)
  expect(dutyStatusEvents.map(({ dutyStatus }) => dutyStatus).join(' ')).toBe(expected)
})

// The event ends the yard move at 11:00, so the on-duty status from 10:00 applies again. The
// request is still undecided, which shows that `getRequestedEvent` treats it as accepted on its
// own.
test('a requested event is shown with the status that it would have in the log', () => {
  const request = edit('CREATE_EVENT', null, use(20, '11:00', 0))
  const { days, issues } = review([makeLog(5, recordedDay)], [request], 'unprocessed')
  expect(getRequestedEvent(days[0], (issues as Edits)[0])?.dutyStatus).toBe('onDuty')
})
