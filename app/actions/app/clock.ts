import { MODULE_CLOCK_WRONG } from 'app/actions/device/types'
import { addToastNotificationOfType } from 'app/actions/notifications'
import { Config } from 'app/core/Config'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { formatInstant, parseInstant, toInstant } from 'app/core/time/instant'
import { ApplicationError, MAX_BACKEND_CLOCK_DRIFT_MS } from 'app/models/ApplicationError'
import { BackendError } from 'app/models/BackendError'
import { NotificationTypes } from 'app/models/notifications'
import type { HttpResponse } from 'app/services/backend/types'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction, FunctionAction, State } from 'app/types'
import { crash } from './crash'
import { type ClockEvidence, evaluateClock } from './evaluateClock'
import { SET_LAST_BACKEND_PING, type TimeSample } from './types'

const logger = getLogger('app.actions.app')

/** How long a comparison of clocks stays valid. */
const SAMPLE_LIFETIME_MS = 15 * 60_000
const PING_TIMEOUT_MS = 3000
const SAVE_INTERVAL_MS = 60_000

interface ClockCheck {
  pingIfNeeded?: boolean
  /** The maximum age of a comparison. */
  maxAgeMs?: number
}

/**
 * Stops the app with a fatal error if the phone's clock is wrong, because every record would get
 * the wrong time. Returns false if there was nothing recent to compare the clock with. The clock is
 * then trusted.
 */
export const checkClockSync =
  ({ pingIfNeeded = true, maxAgeMs = SAMPLE_LIFETIME_MS }: ClockCheck = {}): AsyncAction<boolean> =>
  async ({ dispatch, getState }) => {
    const evaluate = () => evaluateClock(gatherEvidence(getState(), maxAgeMs))
    let evaluation = evaluate()
    if (pingIfNeeded && evaluation.isOpen) {
      await dispatch(pingBackend())
      evaluation = evaluate()
    }
    const { verdict, reason } = evaluation
    if (verdict === 'wrong') {
      logger.warn(`clock sync failed, ${reason}`)
      return dispatch(crash(new ApplicationError(ApplicationError.ClockMismatchError)))
    }
    logger.trace(`clock sync accepted as ${verdict}, ${reason}`)
    if (verdict === 'module wrong') dispatch(blameModule())
    return verdict !== 'unproven'
  }

const gatherEvidence = ({ app, device }: State, maxAgeMs: number): ClockEvidence => ({
  nowMs: Date.now(),
  uptimeMs: performance.now(),
  lastStreamedRecord: device.lastStreamedRecord,
  moduleClock: device.moduleClock,
  lastBackendPing: app.lastBackendPing,
  maxAgeMs,
})

/** Marks the module's clock as wrong, and notifies the driver once per connection. */
const blameModule =
  (): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    if (getState().device.moduleClock.wrongLagMs === null)
      dispatch(addToastNotificationOfType(NotificationTypes.ELDClockWrong))
    dispatch({ type: MODULE_CLOCK_WRONG })
  }

export const restoreLastBackendPing =
  (): AsyncAction =>
  async ({ db, dispatch }) => {
    const saved = await db.dispatch(getAppState('lastBackendPing'))
    if (!saved) return
    const sample = {
      backendTime: parseInstant(saved.backendTime),
      systemTime: parseInstant(saved.systemTime),
    }
    if (isPlausible(sample)) dispatch(setLastBackendPing(sample, true))
  }

export const saveLastBackendPing =
  (sample: TimeSample): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const lastSaveTime = getState().app.lastBackendPing?.lastSaveTime
    const isDue =
      !lastSaveTime || Math.abs(getLead(sample.systemTime, lastSaveTime)) > SAVE_INTERVAL_MS
    const willSave = isDue && isPlausible(sample)
    if (willSave) {
      const { backendTime, systemTime } = sample
      await db.dispatch(
        setAppState('lastBackendPing', {
          backendTime: formatInstant(backendTime),
          systemTime: formatInstant(systemTime),
        }),
      )
    }
    dispatch(setLastBackendPing(sample, willSave))
  }

/** Compares the phone's clock with the backend's. Returns false if the response shows no time. */
export const setLastBackendPingFromResponse =
  (response: HttpResponse): AsyncAction<boolean> =>
  async ({ dispatch }) => {
    const sample = timeSampleFromResponse(response)
    if (!sample) return false
    const diff = getLead(sample.systemTime, sample.backendTime)
    logger.trace(`received time diff=${diff} from url=${response.request.url}`)
    await dispatch(saveLastBackendPing(sample))
    return true
  }

/** Compares the clocks after a failed request, too, if the backend has responded. */
const setLastBackendPingFromError =
  (error: unknown): AsyncAction =>
  async ({ dispatch }) => {
    if (!(error instanceof BackendError) || !error.response) return
    await dispatch(setLastBackendPingFromResponse(error.response as HttpResponse))
  }

const setLastBackendPing = (sample: TimeSample, didSaveValue: boolean) => ({
  type: SET_LAST_BACKEND_PING,
  ...sample,
  uptimeMs: performance.now(),
  didSaveValue,
})

const pingBackend =
  (): AsyncAction =>
  async ({ backend, dispatch }) => {
    try {
      await dispatch(setLastBackendPingFromResponse(await backend.ping(PING_TIMEOUT_MS)))
    } catch (error) {
      await dispatch(setLastBackendPingFromError(error))
      logger.debug(`failed to ping the backend, error=${describeError(error)}`)
    }
  }

function timeSampleFromResponse(response: HttpResponse): TimeSample | undefined {
  const { request, headers, receivedTime } = response
  // A picture may come from a cache, with the date of an earlier response.
  if (request.method !== 'POST' || !request.url.startsWith(Config.API_URL)) return undefined
  // The phone may have slept since the backend responded.
  if (getLead(receivedTime, request.sentTime) > SAMPLE_LIFETIME_MS) return undefined
  try {
    const backendTime = Date.parse(headers.get('Date') ?? '')
    return {
      backendTime: toInstant(backendTime),
      systemTime: receivedTime,
    }
  } catch (error) {
    logger.debug(`failed to parse time from response, error=${describeError(error)}`)
    return undefined
  }
}

// A sample taken while the phone's clock was wrong must not be stored. Otherwise, an offline phone
// would still lock the driver out after the clock has been corrected.
const isPlausible = ({ systemTime, backendTime }: TimeSample) =>
  Math.abs(getLead(systemTime, backendTime)) <= MAX_BACKEND_CLOCK_DRIFT_MS

/** Returns how far `time` is ahead of `other`, in milliseconds. */
const getLead = (time: Temporal.Instant, other: Temporal.Instant) =>
  time.epochMilliseconds - other.epochMilliseconds
