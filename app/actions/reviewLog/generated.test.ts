/*
 * Plays random edits and random change requests against a simulated log book, and checks that the
 * log ends up as it was shown beforehand. Both tests fill one day with random events and then run
 * twelve rounds, each starting from the log that the round before has left. A round describes the
 * expected day as text, saves, converts the stored log again and compares the texts. It also
 * checks recorded driving, whose total has to stay the same after direct edits.
 */
import {
  maybeCreateAssignEldEventsChangeRequest,
  maybeCreateEditEldEventChangeRequest,
  maybeCreateUnidentifiedChangeRequest,
  processChangeRequests,
} from 'app/actions/changeRequests'
import { type DailyLogUpdater, updateDailyLogs } from 'app/actions/dailyLog'
import { addWizard } from 'app/actions/wizard'
import {
  type ConvertedDailyLog,
  convertChangeRequest,
  convertLogDay,
  endsSpecialUse,
  hasLostDriving,
  isEldDriving,
} from 'app/models/log/dailyLogUtils'
import { deleteLogEntry, isYMPC, updateLogEntries } from 'app/models/log/eventEdits'
import { losesDriving, previewAccepted } from 'app/models/log/reviewPreview'
import { type DailyLog, ELDEvents } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { coDriver, manager, vehicle } from 'simulation/testing/changeRequests'
import { startClock } from 'simulation/testing/clock'
import { openLogBook } from 'simulation/testing/logBook'
import { createRandom, type Random } from 'simulation/testing/random'
import { expect, test } from 'vitest'
import {
  applyEventEdit,
  clearSavedDutyStatusEvents,
  initializeDutyStatusEvents,
  setLogDate,
  updateDailyLogEvents,
} from '.'

const date = '2024-03-05'

test.each([13, 15, 18, 22, 27, 28, 32, 33])(
  'edits are recorded as the driver saw them, and never change recorded driving, seed %d',
  async seed => {
    const random = createRandom(7919 * seed)
    startClock('2024-03-07T12:00:00-06:00')
    const { dispatch, getState } = await openLogBook()
    await dispatch(updateDailyLogs(updater => recordDay(updater, random)))
    dispatch(addWizard('reviewLog'))
    dispatch(setLogDate(date))

    for (let round = 0; round < 12; round++) {
      const log = convertLogDay(date, getState().dailyLogs)
      dispatch(initializeDutyStatusEvents(log.dutyStatusEvents))
      // Read back from the store after initializing, because the edits below find their event by
      // its token in this list.
      const { dutyStatusEvents: events, editEventToken: nextToken } = getState().wizard.reviewLog!
      const logs = getState().dailyLogs.all
      const now = Temporal.Now.instant()
      const day = { events, nextToken, log, logs, isELogging: false, now }
      const own = events.filter(
        event => event.eventType === 'dutyStatusChange' && !event.isUnidentified && !isYMPC(event),
      )
      const { token, time, dutyStatus } = random.pick(own)
      const anyTime = log.logStartTime.add({ minutes: random.number(0, 1439) })
      const status = random.pick(['offDuty', 'sleeperBerth', 'onDuty'] as const)
      const entry = { location: 'TX Waco', notes: 'Corrected', dutyStatus: status }
      // The choices are functions, so that just the picked one runs. In order, they insert an
      // entry, move one and change its status, change one in place, correct its location and notes
      // with the status kept, and delete one.
      const edit = random.pick([
        () => updateLogEntries(day, null, anyTime, entry),
        () => updateLogEntries(day, token, anyTime, entry),
        () => updateLogEntries(day, token, time, entry),
        () => updateLogEntries(day, token, time, { ...entry, dutyStatus }),
        () => deleteLogEntry(day, token),
      ])()
      if (typeof edit === 'string') continue
      dispatch(applyEventEdit(edit))
      // Described before saving, from the list in the wizard, because the saved log has to match
      // what was on screen.
      const seen = describe({
        ...log,
        dutyStatusEvents: getState().wizard.reviewLog!.dutyStatusEvents,
      })
      await dispatch(updateDailyLogEvents())
      dispatch(clearSavedDutyStatusEvents())
      const recorded = convertLogDay(date, getState().dailyLogs)
      expect(describe(recorded)).toBe(seen)
      // Compares with the log from before the edit and not with the edited list, so an edit that
      // cuts into driving in both would still fail.
      expect(sumRecordedDriving(recorded)).toBe(sumRecordedDriving(log))
    }
  },
)

test.each([1, 2, 3, 165])(
  'accepted requests are recorded as the preview showed them, and never remove recorded driving, seed %d',
  async seed => {
    const random = createRandom(7919 * seed)
    startClock('2024-03-07T12:00:00-06:00')
    const { dispatch, getState } = await openLogBook()
    await dispatch(updateDailyLogs(updater => recordDay(updater, random)))
    // The second day gives drives that run past midnight a log to continue in.
    await dispatch(updateDailyLogs(updater => updater.getOrCreateDailyLogForDate('2024-03-06')))
    const convertDays = () => {
      const { dailyLogs } = getState()
      return dailyLogs.all.map(log => convertLogDay(log.date, dailyLogs))
    }
    for (let round = 0; round < 12; round++) {
      const ask = random.pick(possibleRequests)
      for (let count = 0; count < 3; count++) await dispatch(ask(getState().dailyLogs.all, random))
      const { changeRequests, dailyLogs } = getState()
      const open = changeRequests.all.filter(({ isClosed }) => !isClosed)
      let issues = open.map(request => ({
        ...convertChangeRequest(request, dailyLogs),
        status: 'unprocessed',
      }))
      const days = convertDays()
      // The loop runs over the list as it was at the start, while `issues` is replaced with each
      // acceptance. The check for lost driving therefore sees the requests accepted so far, and
      // its answer can depend on the ones before.
      for (const issue of issues) {
        if (random.number(0, 3) === 0) continue
        if (losesDriving(days, issues, issue)) continue
        if ('newDrivingEvents' in issue && endsSpecialUse(issue)) continue
        issues = issues.map(other =>
          other.id === issue.id ? { ...other, status: 'accepted' } : other,
        )
      }
      const preview = previewAccepted(days, issues)
      // Whatever was not accepted is rejected, so that each open request gets a decision in this
      // round.
      const decisions = issues.map(({ changeRequest: request, status }) => ({
        request,
        status: status === 'accepted' ? 'ACCEPTED' : 'REJECTED',
      }))
      await dispatch(processChangeRequests(decisions))
      const recorded = convertDays()
      expect(recorded.map(describeChanges)).toEqual(preview.map(describeChanges))
      expect(hasLostDriving(days, recorded)).toBe(false)
    }
  },
)

type Ask = (logs: readonly DailyLog[], random: Random) => AsyncAction

/**
 * Returns the events of a drive, which mostly ends with on duty. But requests can contain anything.
 */
function pickDriving([{ startTime }]: readonly DailyLog[], random: Random) {
  const codes = random.pick([
    [3, 4],
    [3, 4],
    [3, 1],
    [3, 4, 3, 4],
  ])
  // Times add up and each step is at least one minute, so the events are in ascending order. At
  // most they reach 1200 + 4 * 120 = 1680 minutes, which is four hours into the next day.
  let eventDateTime = startTime.add({ minutes: random.number(0, 1200) })
  return codes.map(eventCode => {
    eventDateTime = eventDateTime.add({ minutes: random.number(1, 120) })
    return new ELDEvents.DutyStatusChange({ eventDateTime, eventCode, eventRecordOrigin: 1 })
  })
}

const possibleRequests: Ask[] = [
  (logs, random) =>
    maybeCreateUnidentifiedChangeRequest(
      date,
      crypto.randomUUID(),
      1,
      vehicle,
      pickDriving(logs, random),
    ),
  (logs, random) =>
    maybeCreateAssignEldEventsChangeRequest(
      date,
      crypto.randomUUID(),
      1,
      coDriver,
      null,
      vehicle,
      pickDriving(logs, random),
    ),
  ([log], random) => {
    // The first two edits name an existing event by its sequence number. The other two have a type
    // and a time instead, so they describe a new event.
    const event = random.pick(log.activeEldEvents)
    const event_time = `${log.startTime.add({ minutes: random.number(0, 1439) })}`
    const edit = random.pick([
      { sequence_no: event.sequenceNo, event_code: random.number(1, 2) },
      { sequence_no: event.sequenceNo, event_status: 2 },
      { event_type: 1, event_code: random.number(1, 4), event_time },
      { event_type: 3, event_code: random.number(0, 2), event_time },
    ])
    return maybeCreateEditEldEventChangeRequest(date, crypto.randomUUID(), 1, manager, null, edit)
  },
]

/**
 * Records a day. Some statuses start at exactly the same time, which happens if the clocks of phone
 * and module differ.
 */
function recordDay(updater: DailyLogUpdater, random: Random) {
  const { DutyStatusChange, UseTypeChange } = ELDEvents
  const { startTime, endTime } = updater.getOrCreateDailyLogForDate(date)
  const values = { eventRecordOrigin: 1, latitude: 30, longitude: -97 }
  let time = startTime.add({ minutes: random.number(1, 200) })
  // The last hour stays free, so that special use, which takes 30 minutes here, ends within the
  // day.
  while (time.epochMilliseconds < endTime.epochMilliseconds - 3_600_000) {
    const add = (Event: typeof DutyStatusChange, eventCode: number, ms = 0, changes = {}) =>
      updater.addEldEvent(
        date,
        new Event({
          ...values,
          ...changes,
          eventCode,
          eventDateTime: time.add({ milliseconds: ms }),
        }),
      )
    const kind = random.number(1, 6)
    // With use 2 at 10:00, this adds the use type at 10:00, duty status 4 at 10:00:00.1 and the
    // return to use type 0 at 10:30.
    if (kind === 1) {
      const use = random.number(1, 2)
      add(UseTypeChange, use)
      add(DutyStatusChange, use === 1 ? 1 : 4, 100)
      add(UseTypeChange, 0, 1_800_000)
    } else if (kind === 2) {
      add(DutyStatusChange, 3, 0, { isUnidentified: true })
      add(DutyStatusChange, 4, 300_000, { isUnidentified: true })
    } else add(DutyStatusChange, random.number(1, 4))
    // 31 minutes step past the end of special use. A step of 0 lets the next event start at the
    // same time as this one.
    time = time.add({ minutes: kind === 1 ? 31 : random.pick([0, 1, 30, 120]) })
  }
}

/** Describes the statuses of the day, without those that last only a moment. */
function describe({ dutyStatusEvents, initialDutyStatus, logEndTime }: ConvertedDailyLog) {
  const own = dutyStatusEvents.filter(event => !event.isUnidentified)
  // A status lasts until the next one, and the last until the end of the log. One at 08:00 that is
  // replaced at 08:00:00.1 lasts 100 ms and is dropped.
  const lasting = own.filter(({ time }, index) => {
    const end = own[index + 1]?.time ?? logEndTime
    return end.epochMilliseconds - time.epochMilliseconds > 200
  })
  // Rounding turns 07:59:59.9 and 08:00 into the same text, so such small shifts don't count as a
  // difference.
  const changes = lasting.map(({ time, dutyStatus }) => `${time.round('second')} ${dutyStatus}`)
  return [initialDutyStatus, ...changes].join('\n')
}

/** Describes the day without events that change nothing. */
const describeChanges = (day: ConvertedDailyLog) =>
  describe(day)
    .split('\n')
    .filter((line, index, lines) => line.split(' ').at(-1) !== lines[index - 1]?.split(' ').at(-1))

/**
 * Adds up the seconds from each driving event to the driver's next event or the end of the log.
 * Unidentified events are removed first, so that they don't cut a drive short.
 */
function sumRecordedDriving({ dutyStatusEvents, logEndTime }: ConvertedDailyLog) {
  const own = dutyStatusEvents.filter(event => !event.isUnidentified)
  const durations = own.map((event, index) => {
    const end = own[index + 1]?.time ?? logEndTime
    return isEldDriving(event, false) ? event.time.until(end).total('seconds') : 0
  })
  return Math.round(durations.reduce((sum, duration) => sum + duration, 0))
}
