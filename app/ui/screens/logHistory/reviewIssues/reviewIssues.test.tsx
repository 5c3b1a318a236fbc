// @vitest-environment happy-dom
import { updateDailyLogs } from 'app/actions/dailyLog'
import { forceSync } from 'app/actions/sync'
import { push } from 'app/actions/ui/logHistoryNavigation'
import { formatInstant } from 'app/core/time/instant'
import { EventRecordOrigin, EventRecordStatus } from 'app/models/log/eldEventCodes'
import { type DailyLog, ELDEvents } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { act } from 'react'
import type { UploadedLog } from 'simulation/backend/tables'
import { holdClock } from 'simulation/testing/clock'
import { startLoggedInPhone } from 'simulation/testing/office'
import {
  drawScreen,
  findControls,
  findShown,
  getName,
  press,
  see,
  waitFor,
} from 'simulation/testing/screen'
import { expect, test } from 'vitest'
import { LogHistoryNavigator } from '../Navigator'

/**
 * Maps the type of a request to its payload. `openLog` sends one request for each entry.
 */
type Requests = Readonly<Record<string, object>>

/** Opens yesterday's log, for which the office has requested changes. */
async function openLog(createRequests: (log: DailyLog) => Requests) {
  // The hours that the tests expect add up to 24, so the clocks must not have changed.
  holdClock('2024-01-16T12:00-06:00')
  const phone = await startLoggedInPhone()
  const { dispatch, driver, getState, office } = phone
  // Relies on today's log being the last one in the list.
  const log = getState().dailyLogs.all.at(-2)!
  for (const [type, payload] of Object.entries(createRequests(log))) {
    await office.requestChange({ ...driver, date: log.date, type, payload })
  }
  // The phone learns about the requests only through this sync, so it has to follow the loop
  // above.
  await dispatch(forceSync([SyncResources.DOWNLOAD_CHANGE_REQUESTS]))
  await drawScreen(phone, <LogHistoryNavigator />)
  await act(async () => dispatch(push('ReviewLog', { logDate: log.date, editable: true })))
  return { ...phone, log }
}

const findUnloading = (log: DailyLog) =>
  log.eldEvents.find(event => event.annotation === 'Unloading')!

/**
 * The sequence number says which event to edit, and only its code is replaced.
 */
const makeOffDuty = (log: DailyLog) => ({
  eld_event: { sequence_no: findUnloading(log).sequenceNo, event_code: 1 },
})

/**
 * Returns a request about unidentified driving. Times are in minutes since the start of the day.
 */
function offerDriving(log: DailyLog, start: number, end: number) {
  const { eld_events, vehicles } = log.toBackend() as unknown as UploadedLog
  // A real driving event serves as the template, so that the offered events have all the other
  // fields of an uploaded one.
  const driving = eld_events!.find(event => event.event_type === 1 && event.event_code === 3)
  const at = (minutes: number, event_code: number) => {
    const event_time = formatInstant(log.startTime.add({ minutes }))
    return { ...driving, event_time, event_code }
  }
  // The second event ends the driving by switching to on duty. That status then lasts until the
  // next change in the log, which also affects the expected hours.
  const payload = { vehicle: vehicles![0], eld_events: [at(start, 3), at(end, 4)] }
  return { ASSIGN_UNIDENTIFIED_ELD_EVENTS: payload }
}

/** Returns the hours off duty and driving of each day that is shown. */
const getHours = () =>
  findShown('[role=img][aria-label^=Graph]')
    .map(graph => /off duty (\S+),.*driving (\S+),/.exec(graph.getAttribute('aria-label')!))
    .map(match => match?.slice(1).join(' '))

/**
 * Compares the hours of all shown graphs in order, so a missing or additional day fails as well.
 */
const waitForHours = (...hours: string[]) =>
  waitFor(() => getHours().join() === hours.join(), `the hours ${hours}`)

test('the graph previews the edits that the driver accepts', async () => {
  const { getState, log } = await openLog(log => ({
    EDIT_HEADER_FIELD: { field: 'trailer_info', value: '53-221' },
    EDIT_ELD_EVENT: makeOffDuty(log),
  }))
  await press('Fleet Manager Log Edits: REVIEW')
  // The old value and the caption are separate texts, which follow each other without a space in
  // the page's text.
  await see('53-118CHANGED TO')
  // The header edit comes first, and a header field is reviewed without a graph.
  expect(getHours()).toEqual([])
  await press('ACCEPT')
  await press('NEXT ISSUE')
  await waitForHours('15:40 7:00')
  await press('ACCEPT')
  // Unloading took 50 minutes, so turning it into off duty time raises 15:40 to 16:30. Driving
  // stays the same.
  await waitForHours('16:30 7:00')
  // Pressing the same button again takes the decision back, and the preview returns to the
  // original hours. The next press accepts the edit for good.
  await press('ACCEPT')
  await waitForHours('15:40 7:00')
  await press('ACCEPT')
  await press('FINISH')
  await see('PAST LOG')
  await waitForHours('16:30 7:00')
  expect(getState().dailyLogs.byDate[log.date].trailerInfo).toBe('53-221')
})

test('driving past midnight appears on both days', async () => {
  // Minutes -120 to 90 run from 22:00 on the day before to 01:30 on the reviewed day.
  await openLog(log => offerDriving(log, -120, 90))
  await press('Unidentified Driving Records: REVIEW')
  await waitForHours('15:40 7:00', '15:40 7:00')
  expect(document.body.textContent).toContain('Previous Day')
  await press('ACCEPT')
  // The first day moves 2:00 from off duty to driving. The second gains 1:30 of driving but loses
  // 4:25 off duty, because the on duty status that ends the driving takes up the other 2:55.
  await waitForHours('13:40 9:00', '11:15 8:30')
  await press('FINISH')
  // Back on the log's own screen, only the reviewed day is drawn.
  await waitForHours('11:15 8:30')
})

test('driving during which a yard move ends can only be rejected, and the screen says why', async () => {
  const { dispatch, log } = await openLog(log => offerDriving(log, 30, 90))
  const changeUse = (minutes: number, eventCode: number) =>
    new ELDEvents.UseTypeChange({
      eventCode,
      eventDateTime: log.startTime.add({ minutes }),
      eventRecordOrigin: EventRecordOrigin.DriverEdit,
      eventRecordStatus: EventRecordStatus.Active,
    })
  await act(() =>
    dispatch(
      updateDailyLogs(updater => {
        // The yard move lasts from minute 45 to 60. Its end lies within the offered driving from
        // 30 to 90, which is what rules out accepting.
        updater.addEldEvent(log.date, changeUse(45, 2))
        updater.addEldEvent(log.date, changeUse(60, 0))
      }),
    ),
  )
  await press('Unidentified Driving Records: REVIEW')
  await see('This driving cannot be accepted: a yard move')
  expect(findControls().map(getName)).not.toContain('ACCEPT')
  await press('REJECT')
  await press('FINISH')
  await see('PAST LOG')
  // Rejecting is an answer too, so the request has to disappear from the log's screen.
  await waitFor(() => !document.body.textContent!.includes('Unidentified Driving Records'))
})

test('an edit that would cut recorded driving can only be rejected, and the screen says why', async () => {
  await openLog(log => {
    const driving = log.activeEldEvents.find(
      event => event.eventType === 1 && event.eventCode === 3,
    )
    // Code 1 would turn driving that the ELD recorded into off duty time.
    return { EDIT_ELD_EVENT: { eld_event: { sequence_no: driving!.sequenceNo, event_code: 1 } } }
  })
  await press('Fleet Manager Log Edits: REVIEW')
  await see('This edit cannot be accepted: it would change driving that your ELD recorded.')
  expect(findControls().map(getName)).not.toContain('ACCEPT')
})

test('the requested event is shown if the driver has deleted the original one', async () => {
  const { dispatch, log } = await openLog(log => ({ EDIT_ELD_EVENT: makeOffDuty(log) }))
  const { sequenceNo } = findUnloading(log)
  // The deletion has to come after the request has reached the phone, so that the request refers
  // to an event that is gone.
  await act(() =>
    dispatch(updateDailyLogs(updater => updater.deleteEldEvent(log.date, sequenceNo!))),
  )
  await press('Fleet Manager Log Edits: REVIEW')
  await see('Attention: the daily log has been updated after this change request was made.')
  // An outdated request only brings a warning. Accepting remains possible, and the failure shows
  // up when the answers are processed.
  await press('ACCEPT')
  await press('FINISH')
  await see('Source ELD event for editing does not exist.')
  // Closing this notice leaves the review, because the request is closed and there is nothing left
  // to answer.
  await press('DISMISS')
  await see('PAST LOG')
  await waitFor(() => !document.body.textContent!.includes('Fleet Manager Log Edits'))
})
