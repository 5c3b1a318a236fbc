/*
 * Keeps this phone's requests about unidentified driving in step with the events in the logs. One
 * action groups the events that no request names into drives and saves a request for each drive.
 * The storage operation does the reverse and deletes pending requests once their events are no
 * longer open. Neither draws conclusions from days that are still awaited.
 */
import { type StoredLogs, updateDailyLogs } from 'app/actions/dailyLog'
import type { StorageOperation } from 'app/core/database'
import { pick } from 'app/core/pick'
import { isAwaited } from 'app/models/log/awaitedDays'
import { getEventsPeriod } from 'app/models/log/changeRequestPeriod'
import { initialReadings, vehicleFieldNames } from 'app/models/log/DailyLogParts'
import { getAssignedNos } from 'app/models/log/dailyLogUtils'
import { getUnidentifiedEvents, splitDrives } from 'app/models/log/unidentifiedDriving'
import { ChangeRequests, DailyLog } from 'app/models/ModelRegistry'
import {
  deleteChangeRequest,
  getChangeRequestsAtDates,
  getPendingChangeRequests,
} from 'app/services/localStorage/changeRequests'
import type { AsyncAction } from 'app/types'
import { saveProposal, type UnidentifiedDriving } from './unidentifiedDriving'

const { AssignEldEventsVehicle, AssignLocalEldEvents, AssignUnidentifiedEldEvents } = ChangeRequests

/**
 * The only fields of a log's vehicle that are copied into a new request. The cast is needed
 * because `Object.keys` returns plain strings.
 */
const identityNames = [
  ...vehicleFieldNames,
  ...(Object.keys(initialReadings) as (keyof typeof initialReadings)[]),
]

/**
 * Asks the driver about unidentified driving that another phone has found. The logs contain its
 * events, but not the request that the other phone made for them. If the office also asks about a
 * day, that day waits until the office's requests have arrived.
 */
export const proposeFoundElsewhere =
  (officeRequestIds: readonly string[]): AsyncAction =>
  async ({ dispatch, getState }) => {
    // Avoids an update of the logs when there is nothing to ask about.
    if (getUnidentifiedEvents(getState().dailyLogs.all).length === 0) return
    await dispatch(
      updateDailyLogs(async updater => {
        const { awaitedDays } = updater.state.dailyLogs
        const dates = updater.dailyLogs.map(({ date }) => date)
        const requests = await updater.tx.dispatch(getChangeRequestsAtDates(updater.userId!, dates))
        const known = requests.map(({ remoteId }) => remoteId)
        // Office requests that aren't stored here yet. If the office sends A and B and only A is
        // stored, a log that lists B is skipped for now.
        const awaited = officeRequestIds.filter(id => !known.includes(id))
        const logs = updater.dailyLogs.filter(
          ({ changeRequestRemoteIds, date }) =>
            !isAwaited(awaitedDays, date) &&
            !awaited.some(id => changeRequestRemoteIds.includes(id)),
        )
        // Events that a stored request already names are left out, so that running this again
        // doesn't ask twice about the same drive.
        const named = new Set(requests.filter(isProposal).flatMap(getAssignedNos))
        const events = getUnidentifiedEvents(logs).filter(event => !named.has(event.sequenceNo))
        for (const eldEvents of splitDrives(events)) {
          const period = getEventsPeriod(eldEvents, updater.dailyLogs, updater.state.carrier!)
          // The first event's vehicle stands for the whole drive. If the logs don't have it, the
          // request gets a vehicle without details.
          const { vehicleInstanceId } = eldEvents[0]
          const vehicle = DailyLog.findVehicleByInstanceId(logs, vehicleInstanceId)
          const payload = new AssignLocalEldEvents.Payload({
            vehicle: new AssignEldEventsVehicle(vehicle && pick(vehicle, identityNames)),
          })
          // The events are already in the logs, so the request is only saved with their numbers
          // and no events are added.
          saveProposal(updater, new AssignLocalEldEvents({ ...period, payload }), eldEvents)
        }
      }),
    )
  }

/**
 * Removes this phone's requests about unidentified driving that the driver has answered on another
 * phone.
 */
export const dropAnsweredProposals =
  (userId: number, { logs, awaitedDays }: StoredLogs): StorageOperation<void> =>
  async tx => {
    // A date that isn't among these logs doesn't count as complete either, so a request for it is
    // kept.
    const complete = logs.map(({ date }) => date).filter(date => !isAwaited(awaitedDays, date))
    const open = getUnidentifiedEvents(logs).map(event => event.sequenceNo)
    for (const request of await tx.dispatch(getPendingChangeRequests(userId, false))) {
      if (!(request instanceof AssignLocalEldEvents)) continue
      // One incomplete day or one event that is still open keeps the request. It is deleted only
      // if all its days are complete and none of its events is open. Without affected dates, the
      // events alone decide.
      const isOpen =
        request.affectedDates?.some(date => !complete.includes(date)) ||
        getAssignedNos(request).some(no => open.includes(no))
      if (!isOpen) await tx.dispatch(deleteChangeRequest(request))
    }
  }

const isProposal = (request: object): request is UnidentifiedDriving =>
  request instanceof AssignLocalEldEvents || request instanceof AssignUnidentifiedEldEvents
