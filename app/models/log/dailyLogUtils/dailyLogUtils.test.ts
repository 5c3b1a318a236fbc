/*
 * Runs the log conversions on small logs built in memory and compares the results with literal
 * values. The helpers create events and logs for one day, 5 March 2024, and each test overrides
 * only the values that matter to it. Sequence numbers identify the events in the expected results,
 * so renumbering an event means changing the expectations too. Some event times are chosen to lie
 * just inside or outside a threshold.
 */
import { DailyLogVehicle } from 'app/models/log/DailyLogParts'
import { ChangeRequests, DailyLog, ELDEvents } from 'app/models/ModelRegistry'
import { DailyReport, ReportEldEvent, ReportHeader } from 'app/models/reports/DailyReport'
import { expect, test } from 'vitest'
import {
  calculatePendingIssues,
  convertChangeRequest,
  convertDailyLog,
  convertDailyLogReportEvents,
  getInitialDutyStatusInfo,
  hasOpenIssue,
  mapDutyStatus,
  retrieveVehicleInfoAtTime,
} from '.'

const { DutyStatusChange, UseTypeChange } = ELDEvents

/**
 * The offset is fixed, so results don't depend on the time zone of the machine.
 */
const at = (time: string, date = '2024-03-05') => Temporal.Instant.from(`${date}T${time}-06:00`)

type EventValues = Partial<ELDEvents.ELDEvent>

/**
 * `values` comes last so that a test can override any default, such as the origin or the record
 * status.
 */
const status = (sequenceNo: number, time: string, eventCode: number, values: EventValues = {}) =>
  new DutyStatusChange({
    sequenceNo,
    eventCode,
    eventDateTime: at(time),
    eventRecordOrigin: 1,
    ...values,
  })
const use = (sequenceNo: number, time: string, eventCode: number) =>
  new UseTypeChange({ sequenceNo, eventCode, eventDateTime: at(time), eventRecordOrigin: 1 })

/**
 * Overriding only `date` leaves the start and end on 5 March. Tests that do so rely on the date
 * alone to order the logs.
 */
const makeLog = (eldEvents: ELDEvents.ELDEvent[], values: Partial<DailyLog> = {}) =>
  new DailyLog({
    date: '2024-03-05',
    startTime: at('00:00'),
    endTime: at('00:00', '2024-03-06'),
    eldEvents,
    ...values,
  })

// A use type doesn't change every status: with type 1, codes 1 and 3 become personal conveyance,
// but 2 and 4 stay as they are. An unknown code counts as off duty, while an empty one stays
// empty.
test.each([
  [3, 1, 'personalConveyance'],
  [1, 1, 'personalConveyance'],
  [3, 2, 'yardMove'],
  [2, 1, 'sleeperBerth'],
  [4, 1, 'onDuty'],
  [9, 0, 'offDuty'],
  ['', 1, ''],
] as const)('status %s with use type %s is "%s"', (code, useType, expected) => {
  expect(mapDutyStatus(code, useType)).toBe(expected)
})

// Event 3 leads back through 2 to 1, so its original is driving recorded by the ELD, although
// neither of those is shown. Events 8 and 9 name each other as their source, so the search for an
// original has to end even in a circle. Event 4 is unidentified, so event 5 still shows the
// off-duty status of event 3.
test('a converted log shows the use types in force and the original recordings', () => {
  const log = makeLog([
    status(1, '06:00', 3, { eventRecordStatus: 2 }),
    status(2, '06:00', 4, { sourceSequenceNo: 1, eventRecordOrigin: 2, eventRecordStatus: 2 }),
    status(3, '06:00', 1, { sourceSequenceNo: 2, eventRecordOrigin: 3 }),
    status(4, '07:00', 3, { isUnidentified: true }),
    use(5, '08:00', 2),
    status(6, '08:00:01', 3),
    status(7, '09:00', 3, { isUnidentified: true }),
    status(8, '10:00', 4, { sourceSequenceNo: 9, eventRecordOrigin: 7 }),
    status(9, '11:00', 2, { sourceSequenceNo: 8 }),
  ])
  const { dutyStatusEvents } = convertDailyLog(log)
  const shown = dutyStatusEvents.map(entry => [
    entry.sequenceNo,
    entry.dutyStatus,
    entry.eventCodes,
    entry.eventSource,
    entry.originalEventSource,
    entry.originalEventDutyStatus,
  ])
  expect(shown).toEqual([
    [3, 'offDuty', { type: 0, status: 1 }, 'carrier', 'eld', 'driving'],
    [4, 'driving', { type: 0, status: 3 }, 'eld', 'eld', 'driving'],
    [5, 'offDuty', { type: 2, status: 1 }, 'eld', 'eld', 'offDuty'],
    [6, 'yardMove', { type: 2, status: 3 }, 'eld', 'eld', 'yardMove'],
    [7, 'driving', { type: 2, status: 3 }, 'eld', 'eld', 'yardMove'],
    [8, 'yardMove', { type: 2, status: 4 }, 'eld', 'eld', 'yardMove'],
    [9, 'sleeperBerth', { type: 2, status: 2 }, 'eld', 'eld', 'yardMove'],
  ])

  // There is no log for 7 March, so the status comes from the current codes of the last earlier
  // log, but the source comes from its last duty status event.
  const current = { currentDutyStatus: 2, currentUseType: 2 }
  expect(getInitialDutyStatusInfo('2024-03-07', [log.clone(current)])).toMatchObject({
    initialDutyStatus: 'sleeperBerth',
    initialDutyStatusSource: 'eld',
    initialDSSourceEventDutyStatus: 'yardMove',
  })
  // A day with a log uses that log's own initial codes, whatever its events say.
  expect(getInitialDutyStatusInfo('2024-03-05', [log]).code).toEqual({ dutyStatus: 1, useType: 0 })
  // The last duty status event is on 5 March, during personal conveyance, but the log of 6 March
  // has since ended it. Taking both codes from the log with that event would wrongly give personal
  // conveyance.
  const conveyance = log.clone({ currentDutyStatus: 1, currentUseType: 1 })
  const engineStart = makeLog([use(9, '08:00', 0)], { date: '2024-03-06' })
  expect(getInitialDutyStatusInfo('2024-03-07', [conveyance, engineStart]).initialDutyStatus).toBe(
    'offDuty',
  )
})

// Events 20 and 21 are the requested driving, from 08:00 to 13:00. Events 2 and 4 follow a use
// type change by 2.5 seconds and are paired with it, but event 6 follows by 3 seconds and isn't,
// so it's not protected. Event 4 comes with the end of conveyance and must become driving. Event
// 30 ends the yard move without a partner, an hour before the end, so new driving has to follow
// it.
test('a converted assignment lists the events that it would replace and those that must stay', () => {
  const requested = { eventRecordStatus: 3, locationDescription: 'TX Austin' }
  const log = makeLog(
    [
      status(20, '08:00', 3, requested),
      use(1, '09:00', 1),
      status(2, '09:00:02.5', 1),
      use(3, '10:00', 0),
      status(4, '10:00:02.5', 3),
      use(5, '11:00', 2),
      status(6, '11:00:03', 4),
      use(30, '12:00', 0),
      status(21, '13:00', 4, { ...requested, locationDescription: 'TX Waco' }),
      status(7, '14:00', 1),
    ],
    { sourceSequenceNo: 9 },
  )
  // Number 22 and 4 March match nothing in the logs and must simply be skipped.
  const request = new ChangeRequests.AssignLocalEldEvents({
    affectedDates: ['2024-03-04', '2024-03-05'],
    sourceSequenceNo: 8,
    payload: new ChangeRequests.AssignLocalEldEvents.Payload({ eldEventSeqNos: [20, 21, 22] }),
  })
  const convert = (changes: object = {}) =>
    convertChangeRequest(request.clone(changes), { byDate: { [log.date]: log } })
  expect(convert()).toMatchObject({
    type: 'unidentifiedDrivingRecords',
    dutyStatus: 'driving',
    drivingStartTime: at('08:00'),
    drivingEndTime: at('13:00'),
    drivingStartLocation: 'TX Austin',
    endLocation: 'TX Waco',
    startDSEvent: { eventSequenceNo: 20, overridden: false },
    protectedEvents: [1, 2, 3, 5, 30],
    replacementDrivingEvents: [4],
    newDrivingEvents: [30],
    conflict: true,
  })
  // A conflict needs a log newer than the request and an overlapped event numbered above all
  // requested ones. Event 30 is above 22 in both cases, so only the log's 9 against the request's
  // 8 or 9 decides.
  expect(convert({ sourceSequenceNo: 9 }).conflict).toBe(false)
})

test('the events of a report are sorted, and unidentified driving does not affect later ones', () => {
  // All events share one time, so only their hexadecimal numbers can order them.
  const event = (
    sequenceNo: string,
    eventType: string,
    eventCode: string,
    isUnidentified = false,
  ) =>
    new ReportEldEvent({
      sequenceNo,
      eventType,
      eventCode,
      isUnidentified,
      eventRecordStatus: '1',
      eventDateTime: '2024-03-05T14:00:00.000Z',
    })
  const report = new DailyReport({
    createdAt: at('23:00'),
    date: '2024-03-05',
    tzOffset: -360,
    filename: 'report',
    startTime: at('00:00'),
    endTime: at('23:00'),
    header: new ReportHeader({ carrierStartTimeOfDay: '003000', initialDutyStatus: '4' }),
    eldEvents: [event('000A', '3', '2'), event('0009', '1', '1', true), event('000B', '6', '1')],
  })
  // Event 10 is a yard move only because the driver's status is still the initial on duty. Had
  // event 9 changed it to off duty, event 10 would be off duty too. The event of type 6 is
  // dropped.
  expect(convertDailyLogReportEvents(report)).toMatchObject({
    startTime: '00:30:00',
    initialDutyStatus: 'onDuty',
    dutyStatusEvents: [
      { sequenceNo: 9, dutyStatus: 'offDuty', isUnidentified: true },
      { sequenceNo: 10, dutyStatus: 'yardMove' },
    ],
  })
})

// A location is reported missing only if the latitude is "M" and there is no description. That
// issue alone decides the last column: a missing signature or a pending edit isn't enough for
// `hasOpenIssue`.
test.each([
  ['M', '', ['noSignature', 'eventsMissingLocation', 'fleetManagerLogEdits'], true],
  ['M', 'TX Waco', ['noSignature', 'fleetManagerLogEdits'], false],
  [31, null, ['noSignature', 'fleetManagerLogEdits'], false],
])(
  'an event with latitude %s and location "%s" leads to the right pending issues',
  (latitude, locationDescription, expected, hasBadge) => {
    const log = makeLog([status(1, '08:00', 3, { latitude, locationDescription })])
    const requests = ['PENDING', 'REJECTED'].map(status => {
      const payload = new ChangeRequests.EditEldEvent.Payload()
      return new ChangeRequests.EditEldEvent({ status, payload })
    })
    // The model and its converted form must lead to the same issues, and the rejected request must
    // not be listed.
    for (const shown of [log, convertDailyLog(log)]) {
      const { pendingIssues, fleetManagerEdits } = calculatePendingIssues(shown, requests)
      expect(pendingIssues).toEqual(expected)
      expect(fleetManagerEdits).toEqual([requests[0]])
    }
    expect(hasOpenIssue(log, requests)).toBe(hasBadge)
  },
)

// At 07:59 no event has happened yet, so the previous log's current vehicle "b" counts, even with
// a day between the logs. At 10:00 the latest event names no vehicle, so "a" from 08:00 still
// applies.
test('the vehicle at a time comes from the last event that has one, or from the previous log', () => {
  const vehicles = ['a', 'b'].map(instanceId => new DailyLogVehicle({ instanceId }))
  const previous = makeLog([], { date: '2024-03-03', vehicles, currentVehicleInstanceId: 'b' })
  const log = makeLog([status(1, '08:00', 3, { vehicleInstanceId: 'a' }), status(2, '09:00', 4)], {
    vehicles,
  })
  const find = (time: string) =>
    retrieveVehicleInfoAtTime(log.date, at(time), log, [previous, log]).vehicle?.instanceId
  expect([find('07:59'), find('08:00'), find('10:00')]).toEqual(['b', 'a', 'a'])
  // The only log is of the requested date itself, not an earlier one, so its current vehicle isn't
  // used.
  expect(retrieveVehicleInfoAtTime('2024-03-03', at('08:00'), null, [previous]).vehicle).toBe(null)
})
