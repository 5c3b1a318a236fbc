/*
 * Plays a hand-over of driving time between two drivers who use one simulated phone in turn. The
 * first driver offers a driving event and logs out, the co-driver logs in and accepts it, and the
 * first driver logs in again. After each step the test counts that event in the logs on the phone:
 * it has to stay with the first driver until the offer is accepted, and then belong to the
 * co-driver alone.
 */
import { BackendError } from 'app/models/BackendError'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { demoDriver } from 'simulation/backend/seed'
import { startPhone } from 'simulation/testing/phone'
import { expect, test } from 'vitest'
import { processChangeRequests } from './changeRequests'
import { createAssignDrivingTimeRequest } from './coDriverDrivingTimeRequest'
import { login } from './onboarding'
import { markUserAsLoggedIn, markUserAsLoggedOut } from './profile'
import { forceSync } from './sync'

const coDriver = { email: 'codriver@korvanta.example', password: demoDriver.password }

test.each([
  ['everything works', undefined],
  ['the response to the offer is lost', BackendError.ConnectionFailed],
])('driving that the co-driver accepts counts only for the co-driver if %s', async (_, failure) => {
  const { backend, dispatch, getState } = await startPhone()
  const logIn = async (account: typeof demoDriver) => {
    await dispatch(login(account))
    await dispatch(markUserAsLoggedIn())
    await dispatch(forceSync(Object.values(SyncResources)))
  }
  const logOut = async () => {
    // Uploads the logs before the account changes, so that the next login works with what this
    // driver has just done.
    await dispatch(forceSync([SyncResources.UPLOAD_DAILY_LOGS]))
    await dispatch(markUserAsLoggedOut())
  }
  // Finds the event by its start time, because that is the same in both drivers' logs.
  const countDriving = (driving: ELDEvent) =>
    getState()
      .dailyLogs.all.flatMap(log => log.activeEldEvents.filter(isDriving))
      .filter(event => event.eventDateTime.equals(driving.eventDateTime)).length

  await logIn(demoDriver)
  const { carrier, user, dailyLogs } = getState()
  const [{ id: remoteId }] = await backend.driverSearch(user!.accessToken!, 'Marcus', carrier!)
  const offer = describeDriving(dailyLogs.all.at(-2)!)
  const { assignDrivingTimeToCoDriver } = backend
  backend.assignDrivingTimeToCoDriver = async (...args) => {
    // The backend handles the offer before the error is thrown. The phone sees a failure although
    // the offer exists, which is the case of a lost response.
    const answer = await assignDrivingTimeToCoDriver(...args)
    if (failure) throw new BackendError(failure)
    return answer
  }
  const values = { ...offer, coDriver: { remoteId }, requestComment: null }
  const sent = dispatch(createAssignDrivingTimeRequest(values))
  await (failure ? expect(sent).rejects.toThrow(BackendError) : sent)
  // An offer alone moves nothing, whether or not its response arrived.
  expect(countDriving(offer.driving)).toBe(1)
  await logOut()

  await logIn(coDriver)
  expect(countDriving(offer.driving)).toBe(0)
  const [request] = getState().changeRequests.all
  await dispatch(processChangeRequests([{ request, status: 'ACCEPTED' }]))
  expect(countDriving(offer.driving)).toBe(1)
  await logOut()

  await logIn(demoDriver)
  expect(countDriving(offer.driving)).toBe(0)
})

const isDriving = ({ eventType, eventCode }: ELDEvent) => eventType === 1 && eventCode === 3

/** Returns the first driving of a log, up to the next duty status. */
function describeDriving({ date, activeEldEvents }: DailyLog) {
  const changes = activeEldEvents.filter(event => event.eventType === 1)
  // The chosen log needs a driving event with another duty status after it, whose start serves as
  // the end of the driving. Without one, reading the values below throws.
  const index = changes.findIndex(isDriving)
  const driving = changes[index]
  return {
    driving,
    eldEventDate: date,
    eldEventSeqNo: driving.sequenceNo!,
    startTime: driving.eventDateTime,
    endTime: changes[index + 1].eventDateTime,
  }
}
