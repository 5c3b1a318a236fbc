import { MODULE_CLOCK_WRONG } from 'app/actions/device/types'
import { addToastNotificationOfType } from 'app/actions/notifications'
import { Config } from 'app/core/Config'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { formatInstant, parseInstant, toInstant } from 'app/core/time/instant'
import {
  ApplicationError,
  MAX_BACKEND_CLOCK_DRIFT_MS,
  MAX_DEVICE_CLOCK_DRIFT_MS,
} from 'app/models/ApplicationError'
import { BackendError } from 'app/models/BackendError'
import { NotificationTypes } from 'app/models/notifications'
import { getLag, isAhead, isDisputed } from 'app/models/vehicle/moduleClock'
import type { HttpResponse } from 'app/services/backend/types'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction, FunctionAction } from 'app/types'
import { crash } from './crash'
import { SET_LAST_BACKEND_PING, type TimeSample } from './types'

const logger = getLogger('app.actions.app')

/** In the phone's own time zone. */
const EARLIEST_TIME = '2020-01-01T00:00:00'
/** How long a comparison of clocks can be relied on. */
const SAMPLE_LIFETIME_MS = 15 * 60_000
/** By so much phones correct their clocks by themselves. */
const MAX_SET_BACK_MS = 60_000
const PING_TIMEOUT_MS = 3000
const SAVE_INTERVAL_MS = 60_000

interface ClockCheck {
  pingIfNeeded?: boolean
  /** How old a comparison may be. */
  maxAgeMs?: number
}

/**
 * Enters the fatal state when the phone's clock is wrong: every record would get a wrong time.
 * Without anything to compare it with, the clock is trusted. Gives whether there was something.
 */
export const checkClockSync =
  ({ pingIfNeeded = true, maxAgeMs = SAMPLE_LIFETIME_MS }: ClockCheck = {}): AsyncAction<boolean> =>
  async ({ dispatch, getState }) => {
    const now = Date.now()
    const refuse = (reason: string) => {
      logger.warn(`clock sync failed ${reason}`)
      return dispatch(crash(new ApplicationError(ApplicationError.ClockMismatchError)))
    }
    const pingAndRecheck = async () => {
      await dispatch(pingBackend())
      return dispatch(checkClockSync({ pingIfNeeded: false, maxAgeMs }))
    }

    if (now < Date.parse(EARLIEST_TIME)) {
      return refuse('because system time is older than the threshold')
    }

    const { lastStreamedRecord: record, moduleClock } = getState().device
    const lagMs = record && getLag(record)
    // The module's clock or the phone's: only the back-end can tell.
    const isOneWrong = isDisputed(moduleClock)
    if (record?.receivedAt && lagMs !== null && !isOneWrong) {
      const age = now - record.receivedAt.epochMilliseconds
      const isAlike = -MAX_DEVICE_CLOCK_DRIFT_MS <= lagMs && lagMs < MAX_DEVICE_CLOCK_DRIFT_MS
      if (age < -maxAgeMs) {
        logger.debug('system clock inconsistent; will try to verify using backend ping')
      } else if (age < maxAgeMs && (isAlike || isAhead(moduleClock))) {
        logger.trace(`clock sync accepted streamed record diff=${lagMs} with age=${age}`)
        return true
      }
    }

    const { lastBackendPing } = getState().app
    if (!lastBackendPing) {
      if (!pingIfNeeded) {
        if (isOneWrong) return refuse('due to streamed records, no valid time sources to compare')
        logger.warn('skipping clock sync checks, no valid time sources to compare')
        return false
      }
      logger.debug('forcing a backend ping, no data')
      return pingAndRecheck()
    }

    const diff = getLead(lastBackendPing.systemTime, lastBackendPing.backendTime)
    const age = now - lastBackendPing.systemTime.epochMilliseconds
    if (Math.abs(diff) > MAX_BACKEND_CLOCK_DRIFT_MS) {
      return pingIfNeeded ? pingAndRecheck() : refuse(`due to backend ping diff=${diff}`)
    }
    // A comparison says nothing about a clock that was set back after it.
    const wasSetBack = performance.now() - lastBackendPing.uptimeMs - age > MAX_SET_BACK_MS
    const isRecent = !wasSetBack && age <= maxAgeMs
    if (pingIfNeeded && !isRecent) {
      logger.debug(`clock sync accepted backend ping, but age=${age}, forcing a re-check`)
      return pingAndRecheck()
    }
    if (isOneWrong && !isRecent) return refuse(`due to streamed records, backend ping age=${age}`)
    logger.trace(`clock sync accepted backend ping diff=${diff} from record age=${age}`)
    if (isOneWrong) dispatch(blameModule())
    return isRecent
  }

/** The driver is told once for each connection. */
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
    try {
      const sample = {
        backendTime: parseInstant(saved.backendTime),
        systemTime: parseInstant(saved.systemTime),
      }
      if (isPlausible(sample)) dispatch(setLastBackendPing(sample, true))
    } catch (error) {
      logger.error(`cannot read the last backend ping, error=${describeError(error)}`)
    }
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

export const setLastBackendPingFromResponse =
  (response: HttpResponse): AsyncAction =>
  async ({ dispatch }) => {
    const sample = timeSampleFromResponse(response)
    if (!sample) return
    const diff = getLead(sample.systemTime, sample.backendTime)
    logger.trace(`received time diff=${diff} from url=${response.request.url}`)
    await dispatch(saveLastBackendPing(sample))
  }

/** Failed requests tell the time too, if there was an answer. */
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
  if (!request.url.startsWith(Config.API_URL)) return undefined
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

// A sample taken while the phone's clock was wrong must not be kept: with the clock right again, an
// offline phone would still lock the driver out.
const isPlausible = ({ systemTime, backendTime }: TimeSample) =>
  Math.abs(getLead(systemTime, backendTime)) <= MAX_BACKEND_CLOCK_DRIFT_MS

/** In milliseconds. */
const getLead = (time: Temporal.Instant, other: Temporal.Instant) =>
  time.epochMilliseconds - other.epochMilliseconds
