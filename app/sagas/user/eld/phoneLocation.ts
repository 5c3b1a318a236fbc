import { SET_APP_STATE } from 'app/actions/app/types'
import { DISCONNECT, END_CONNECT } from 'app/actions/device/types'
import { UPDATE_DEVICE_LOCATION, UPDATE_PHONE_LOCATION } from 'app/actions/eld/types'
import { mayUseLocation, PERMISSIONS_CHANGED } from 'app/actions/permissions'
import { getLogger } from 'app/core/logging'
import {
  buffers,
  callInThread,
  delay,
  eventChannel,
  getServices,
  put,
  race,
  take,
} from 'app/core/tasks'
import { positioning } from 'app/platform/positioning'
import type { PhonePosition } from 'app/platform/positioning/types'
import type { State } from 'app/types'
import { nowhere, toPosition } from './positions'

const logger = getLogger('app.sagas.user.eld')

const minIntervalMs = 1000
/** How often to publish the position of a phone that doesn't move. */
const refreshMs = 30_000
/** Timers may fire slightly early. */
const marginMs = 100
/** If the phone reports nothing for this long, the watch is restarted. */
const maxSilenceMs = 300_000

/** Actions that can change whether the phone's position is needed. */
const changes = [
  UPDATE_DEVICE_LOCATION,
  DISCONNECT,
  END_CONNECT,
  PERMISSIONS_CHANGED,
  SET_APP_STATE,
] as const

type News = { position: PhonePosition } | { error: Error }

/** Watches the phone's position while the module has none and the app is in the foreground. */
export function* watchPhoneLocation() {
  const { getState } = yield* getServices()
  while (true) {
    if (isNeeded(getState()) && mayUseLocation(getState())) {
      // Use a separate thread, so that the position watch ends with it.
      yield* callInThread(followPhone)
      continue
    }
    if (isNeeded(getState())) yield* forgetPosition()
    yield* take(changes)
  }
}

function* followPhone() {
  const { getState } = yield* getServices()
  logger.debug('starting geolocation watch')
  const news = yield* eventChannel<News>(
    emit =>
      positioning.watch({
        onPosition: position => emit({ position }),
        onError: error => emit({ error }),
      }),
    buffers.sliding(10),
  )
  let lastNewsTime = Date.now()
  while (isNeeded(getState()) && Date.now() - lastNewsTime < maxSilenceMs) {
    const { event } = yield* race({
      event: take(news),
      change: take(changes),
      pause: delay(refreshMs + marginMs),
    })
    if (event) lastNewsTime = Date.now()
    const { phoneLocation } = getState().eld
    const age = Date.now() - phoneLocation.updateTime.epochMilliseconds
    const updateTime = Temporal.Now.instant()
    if (event && 'error' in event) {
      logger.debug(`geolocation error: ${event.error.message}`)
      yield* forgetPosition()
    } else if (event && age >= minIntervalMs) {
      const { latitude, longitude } = event.position
      logger.debug(`geolocation position: ${JSON.stringify({ latitude, longitude })}`)
      yield* put({ type: UPDATE_PHONE_LOCATION, ...toPosition(latitude, longitude), updateTime })
    } else if (phoneLocation.latitude !== null && age >= refreshMs) {
      yield* put({ type: UPDATE_PHONE_LOCATION, ...phoneLocation, updateTime })
    }
  }
  logger.debug('stopping geolocation watch')
}

function* forgetPosition() {
  const { getState } = yield* getServices()
  const { latitude, updateTime } = getState().eld.phoneLocation
  if (latitude !== null) yield* put({ type: UPDATE_PHONE_LOCATION, ...nowhere, updateTime })
}

/** The navigation's position doesn't count here, because it isn't used in the log. */
const isNeeded = ({ app, device, eld }: State) =>
  app.state === 'active' && !(device.connectedTo && eld.deviceLocation.isCurrent)
