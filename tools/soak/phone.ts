/*
 * Runs the app's services, store and sagas in a child process and lets the parent operate them
 * through messages. A command names an entry of `commands`, whose action is dispatched to the
 * store; its result or error goes back under the same id, together with the events that are still
 * unsent. A notice is dispatched as a push message and gets no answer. Messages are handled only
 * once the app has finished loading.
 */
import 'app/polyfills'
import { fcmMessageReceived } from 'app/actions/app'
import { SET_ONLINE_FLAG } from 'app/actions/appActionTypes'
import { processChangeRequest } from 'app/actions/changeRequests'
import { editHeaderFields } from 'app/actions/dailyLog'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import {
  continueLogoutAfterFailure,
  markUserAsLoggedIn,
  markUserAsLoggedOut,
  updateProfile,
} from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { configureLogging } from 'app/configureLogging'
import { sleep } from 'app/core/async/sleep'
import { Config } from 'app/core/Config'
import { describeError } from 'app/core/errors'
import { createServices } from 'app/createServices'
import { ChangeRequestStatus } from 'app/models/changeRequestConstants'
import { LogIssueStatus } from 'app/models/dailyLogConstants'
import { LoadingState } from 'app/models/LoadingState'
import { ChangeRequests, FcmMessage } from 'app/models/ModelRegistry'
import { mainSaga } from 'app/sagas'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { demoDriver } from 'app/services/backend/mock/seed'
import { getAppState } from 'app/services/localStorage/appState'
import { getDailyLogEventsSinceSequenceNo } from 'app/services/localStorage/dailyLogs'
import type { ActionContext, AsyncAction } from 'app/types'
import { describeEvent } from './describeEvent'

// A phone without its screens: the parent process tells what its driver does.

export interface Command {
  /**
   * Returned in the answer. Commands aren't queued, so a quick one can be answered before a slow
   * one that came earlier.
   */
  id: number
  name: keyof typeof commands
  /** Varies what is done. */
  value: number
}

export interface Answer {
  id: number
  result?: unknown
  error?: string
  /** Events that are recorded here and, as far as the phone knows, nowhere else. */
  unsent: string[]
}

const services = createServices(configureLogging()) as ActionContext
// Replaced before the sagas start, so that they find the back-end at `API_URL` from their first
// step on.
services.backend = createHttpBackend({ apiUrl: Config.API_URL, operationsPerSecond: Infinity })
const { db, dispatch, getState } = services

/**
 * Each entry turns the value into an action for the store. With the value 1002, `changeStatus`
 * picks status 1 + 1002 % 4 = 3 and writes "Note 1002", by which the change can be found again.
 */
const commands = {
  logIn: () => async () => {
    // A repeated login does nothing, so the parent may send it without knowing the state of the
    // phone.
    if (getState().user?.isLoggedIn) return
    await dispatch(login({ ...demoDriver, force: true }))
    await dispatch(markUserAsLoggedIn())
  },
  logOut: whenLoggedIn(() => async () => {
    await dispatch(markUserAsLoggedOut()).catch(() => dispatch(continueLogoutAfterFailure()))
  }),
  changeStatus: whenLoggedIn(value =>
    setCurrentDutyStatus(1 + (value % 4), true, `Note ${value}`, 'Depot'),
  ),
  editTrailer: whenLoggedIn(value =>
    editHeaderFields(getState().dailyLogs.today!.date, { trailerInfo: `T-${value}` }),
  ),
  editProfile: whenLoggedIn(value => updateProfile({ phoneNumber: `1816555${1000 + value}` })),
  answerRequest: whenLoggedIn(answerRequest),
  synchronize: whenLoggedIn(() => forceSync()),
  // Only the flag in the store changes here; the process keeps its network. The answer has no
  // result.
  connect: () => async () => void dispatch({ type: SET_ONLINE_FLAG, isOnline: true }),
  disconnect: () => async () => void dispatch({ type: SET_ONLINE_FLAG, isOnline: false }),
  // The answer is serialized on its way to the parent, so the logs are turned into their back-end
  // form first.
  getLogs: () => async () => getState().dailyLogs.all.map(log => log.toBackend()),
  getState: () => async () => {
    const { app, sync, user } = getState()
    return {
      installId: app.appInstall?.installId,
      isLoggedIn: user?.isLoggedIn ?? false,
      pending: [...sync.resources, ...sync.lazyResources],
    }
  },
} satisfies Record<string, (value: number) => AsyncAction<unknown>>

function whenLoggedIn(command: (value: number) => AsyncAction<unknown>) {
  // The login is checked when the action runs, not when it is made. Without a driver the command
  // does nothing, and its answer has neither result nor error.
  return (value: number): AsyncAction<unknown> =>
    async () =>
      getState().user?.isLoggedIn ? dispatch(command(value)) : undefined
}

function answerRequest(value: number): AsyncAction {
  return async () => {
    const { LOCALLY_OPENED, ACCEPTED, REJECTED } = ChangeRequestStatus
    // Takes the first request that is open on this phone. If there is none, the command ends
    // without an effect.
    const request = getState().changeRequests.all.find(({ status }) => status === LOCALLY_OPENED)
    if (!request) return
    const fields =
      request instanceof ChangeRequests.EditHeaderFields
        ? request.payload.fields.map(({ field, value }) => ({
            field,
            value,
            status: LogIssueStatus.Accepted,
          }))
        : undefined
    // Values divisible by 3 reject the request: 1002 does, while 1000 and 1001 accept it.
    const status = value % 3 ? ACCEPTED : REJECTED
    await dispatch(processChangeRequest({ request, status, fields }))
  }
}

async function getUnsent() {
  const userId = getState().user?.id
  if (!userId) return []
  return db.dispatch(async tx => {
    // The sequence number up to which this user's events are synchronized. Without a stored mark
    // the count starts at 0.
    const mark = (await tx.dispatch(getAppState(`dailyLogsSync:${userId}`))) ?? 0
    const events = await tx.dispatch(getDailyLogEventsSinceSequenceNo(userId, mark))
    return events.map(event => describeEvent(event.toBackend()))
  })
}

services.runSaga(mainSaga)
while (getState().app.loadingState !== LoadingState.RUNNING) await sleep(5)

process.on('message', async (message: Command | { notice: Record<string, unknown> }) => {
  if ('notice' in message) {
    dispatch(fcmMessageReceived(new FcmMessage({ data: message.notice })))
    return
  }
  const { id, name, value } = message
  const answer: Answer = { id, unsent: [] }
  try {
    answer.result = await dispatch(commands[name](value))
  } catch (error) {
    // A failed command is still answered, with the error as text, so the parent doesn't wait in
    // vain.
    answer.error = describeError(error)
  }
  // Read after the command has succeeded or failed, so that events it recorded before an error are
  // included.
  answer.unsent = await getUnsent()
  // `send` exists only in a process that was started with a message channel to its parent.
  process.send!(answer)
})
