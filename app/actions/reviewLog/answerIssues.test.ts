/*
 * Checks how a driver's decisions in the log review become answers to the office's change
 * requests. openReview creates the requests, converts them as the wizard expects and returns
 * helpers that decide on fields or events, finish the review and read the answers. Nothing is
 * answered until finish is called, and it can be called again after a failure. The tests therefore
 * look at the request statuses after each try as well as at the error.
 */
import {
  maybeCreateEditEldEventChangeRequest,
  maybeCreateEditHeaderFieldsChangeRequest,
} from 'app/actions/changeRequests'
import { addDailyLogEvent, updateDailyLogs } from 'app/actions/dailyLog'
import { addWizard } from 'app/actions/wizard'
import { LogIssueTypes } from 'app/models/log/dailyLogConstants'
import { type ConvertedHeaderEdit, convertChangeRequest } from 'app/models/log/dailyLogUtils'
import { DailyLogEvents } from 'app/models/ModelRegistry'
import type { LogIssue } from 'app/reducers/wizard/reviewLog'
import { date, manager, openWithDay } from 'simulation/testing/changeRequests'
import { expect, test } from 'vitest'
import {
  answerIssues,
  setLogHeaderEdits,
  setLogIssues,
  updateLogHeaderField,
  updateLogIssue,
} from '.'

type Status = LogIssue['status']

const { FleetManagerEdits, FleetManagerHeaderEdits } = LogIssueTypes

/**
 * Opens a review of the office's requests: for another trailer and shipping document, and to make
 * each of these events off duty.
 */
async function openReview(...sequenceNos: number[]) {
  const book = await openWithDay()
  const { dispatch, getState } = book
  // The header request is created under the ID "header" and each event's request under "event"
  // with its number. These IDs are the keys in the result of getAnswers.
  const ask = [date, 'header', 1, manager, null] as const
  const fields = Object.entries({ trailerInfo: 'T2', shippingInfo: 'S2' })
  await dispatch(
    maybeCreateEditHeaderFieldsChangeRequest(
      ...ask,
      fields.map(([field, value]) => ({ field, value })),
    ),
  )
  // The requests are created one after another, which fixes the order in which they are answered
  // later.
  for (const sequence_no of sequenceNos) {
    const edit = { sequence_no, event_code: 1 }
    const id = `event ${sequence_no}`
    await dispatch(maybeCreateEditEldEventChangeRequest(date, id, 1, manager, null, edit))
  }
  const { changeRequests, dailyLogs } = getState()
  // Converts the requests against the logs as they are now. Changes that a test makes afterwards
  // don't reach the review.
  const converted = changeRequests.all.map(request => convertChangeRequest(request, dailyLogs))
  const isHeaderEdit = (item: { type: string }) => item.type === FleetManagerHeaderEdits
  dispatch(addWizard('reviewLog'))
  dispatch(setLogHeaderEdits(converted.filter(isHeaderEdit) as ConvertedHeaderEdit[]))
  dispatch(
    setLogIssues(
      FleetManagerEdits,
      converted.filter(item => !isHeaderEdit(item)),
    ),
  )

  // Reads the wizard's state on each call, since each decision replaces it.
  const getReview = () => getState().wizard.reviewLog!
  return {
    ...book,
    // Statuses belong to fields by position: the trailer first, then the shipping document. Fields
    // without a status stay unprocessed.
    decideFields: (...statuses: Status[]) => {
      for (const [index, status] of statuses.entries()) {
        const field = getReview().fleetManagerLogHeaderEdits!.fields[index]
        dispatch(updateLogHeaderField({ ...field, status }))
      }
    },
    decideEvents: (status: Status) => {
      for (const { id } of getReview().fleetManagerLogEdits) {
        dispatch(updateLogIssue(FleetManagerEdits, { id, status }))
      }
    },
    finish: () => dispatch(answerIssues(FleetManagerEdits)),
    getAnswers: () =>
      Object.fromEntries(
        getState().changeRequests.all.map(({ remoteId, status }) => [remoteId, status]),
      ),
  }
}

// The last column joins trailer and shipping document with a space, so "T2 " means that just the
// trailer was changed. One accepted field out of two gives a partial acceptance, and with no
// decision at all the request stays open.
test.each([
  [['accepted', 'accepted'], 'ACCEPTED', 'T2 S2'],
  [['accepted', 'rejected'], 'PARTIALLY_ACCEPTED', 'T2 '],
  [['rejected', 'rejected'], 'REJECTED', ' '],
  [['unprocessed', 'unprocessed'], 'LOCALLY_OPENED', ' '],
] as const)('a request whose fields are %s becomes %s', async (decisions, answer, header) => {
  const { decideFields, finish, getAnswers, getLogs } = await openReview()
  decideFields(...decisions)
  await finish()
  expect(getAnswers()).toEqual({ header: answer })
  const { trailerInfo, shippingInfo } = getLogs()[0]
  expect(`${trailerInfo} ${shippingInfo}`).toBe(header)
})

test('a field that is locked by a driving time offer can be rejected but not accepted', async () => {
  const { decideFields, dispatch, finish, getAnswers } = await openReview()
  const { AddLock } = DailyLogEvents
  // Locks the trailer alone, so the shipping document can still be changed.
  const payload = new AddLock.Payload({ instanceId: 'lock', headerFields: ['trailer_info'] })
  await dispatch(addDailyLogEvent(new AddLock({ date, payload })))
  decideFields('accepted', 'accepted')
  await expect(finish()).rejects.toThrow(
    'Header field "trailerInfo" of the daily log is locked and cannot be edited. Your co-driver has not reviewed',
  )
  // The failed try must leave the request open, or the second decision below could not be sent.
  expect(getAnswers()).toEqual({ header: 'LOCALLY_OPENED' })
  // Rejecting the trailer doesn't touch the locked field, so the answer goes through with the
  // shipping document alone.
  decideFields('rejected', 'accepted')
  await finish()
  expect(getAnswers()).toEqual({ header: 'PARTIALLY_ACCEPTED' })
})

test('no answer is sent before all fields of a request are decided', async () => {
  const { decideEvents, decideFields, finish, getAnswers } = await openReview(4)
  decideEvents('accepted')
  // Decides on the first of two fields and leaves the request half done.
  decideFields('accepted')
  await expect(finish()).rejects.toThrow(
    'Not all header field edits in change request 1 have been processed.',
  )
  // Even the accepted event stays open, because the check fails while the decisions are being
  // gathered, before any of them is carried out.
  expect(getAnswers()).toEqual({ header: 'LOCALLY_OPENED', 'event 4': 'LOCALLY_OPENED' })
})

test('the next try after a failed answer sends the remaining ones', async () => {
  const { decideEvents, dispatch, finish, getAnswers, getStatuses } = await openReview(1, 2, 3)
  // Removes the event that the second request wants to edit, so that accepting this request must
  // fail.
  await dispatch(updateDailyLogs(updater => updater.deleteEldEvent(date, 2)))
  decideEvents('accepted')
  await expect(finish()).rejects.toMatchObject({ code: 'EDIT_ELD_EVENT_NOT_FOUND' })
  // The answers go out in order and stop at the first failure: event 1 is done, event 2 fails and
  // event 3 hasn't been reached.
  expect(getAnswers()).toMatchObject({ 'event 1': 'ACCEPTED', 'event 3': 'LOCALLY_OPENED' })
  // The second try skips event 1, which is already answered, and event 2, which is now invalid. It
  // sends event 3 and then reports event 2 with the comment stored in its request.
  await expect(finish()).rejects.toThrow('Source ELD event for editing does not exist.')
  expect(getAnswers()).toMatchObject({ 'event 2': 'INVALID', 'event 3': 'ACCEPTED' })
  expect(getStatuses()).toBe('1@08:00 1@11:00 1@12:00')
})

test('the driver is notified of a request that was replaced during the review', async () => {
  const { decideEvents, dispatch, finish, getAnswers } = await openReview(1, 3)
  decideEvents('accepted')
  const edit = { sequence_no: 1, event_code: 2 }
  // A newer request for the same event makes the older one invalid while it is still in the
  // review.
  await dispatch(maybeCreateEditEldEventChangeRequest(date, 'newer', 2, manager, null, edit))
  await expect(finish()).rejects.toThrow('Change request has been replaced by new one.')
  // The error comes after the other answers have been sent, so event 3 is accepted all the same.
  // The newer request waits for a review of its own.
  const answers = { 'event 1': 'INVALID', 'event 3': 'ACCEPTED', newer: 'LOCALLY_OPENED' }
  expect(getAnswers()).toMatchObject(answers)
})
