/*
 * Compares in a loop what the trip calls for with what the navigation does, and runs one command
 * at a time until `findNavigationCommand` returns null. It then sleeps until a change in the store
 * yields a command again. Errors are only logged by `attempt`, so the loop judges success by the
 * state that the action leaves behind.
 */
import { announceRouteLimits, stopNavigation } from 'app/actions/mapping'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import {
  delay,
  getServices,
  putResolve,
  race,
  rethrowInterrupt,
  shield,
  take,
} from 'app/core/tasks'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { findNavigationCommand } from './findNavigationCommand'

const logger = getLogger('app.sagas.user.tripWorkflow')

const [firstPauseMs, longestPauseMs] = [5000, 300_000]

/**
 * Keeps the navigation in step with the trip: it guides the driver along the current drive, or
 * estimates the next one. Backs off after failures until something changes.
 */
export function* tripNavigationTask() {
  const { getState } = yield* getServices()
  let guidedRoute: string | null = null
  let warnedTrip: TripWorkflow['id'] = null
  let failed = { name: '', times: 0 }
  const getCommand = () => findNavigationCommand(getState(), guidedRoute)
  try {
    while (true) {
      const command = getCommand()
      if (!command) {
        yield* take(() => getCommand() !== null)
        continue
      }
      const { name } = command
      if (name === failed.name) {
        // The pauses are 5, 10, 20 seconds and so on. The seventh would be 320 seconds, and is cut
        // to 300.
        const pauseMs = Math.min(firstPauseMs * 2 ** (failed.times - 1), longestPauseMs)
        const isOther = () => getCommand()?.name !== name
        const { change } = yield* race({ pause: delay(pauseMs), change: take(isOther) })
        if (change) continue
      }
      yield* attempt(command.action)
      guidedRoute = getState().mapping.isNavigating ? command.route : null
      const trip = getState().tripWorkflow.activeWorkflow?.id ?? null
      if (guidedRoute && trip !== warnedTrip) {
        warnedTrip = trip
        yield* attempt(announceRouteLimits())
      }
      // `attempt` doesn't report errors, so a command counts as failed if the same one is still
      // wanted afterwards.
      const isDone = getCommand()?.name !== name
      failed = isDone
        ? { name: '', times: 0 }
        : { name, times: name === failed.name ? failed.times + 1 : 1 }
    }
  } finally {
    // The loop has no exit of its own, so this runs when the task is interrupted or an error
    // escapes.
    if (getState().mapping.isNavigating) yield* shield(() => attempt(stopNavigation()))
  }
}

function* attempt(action: AsyncAction<unknown>) {
  try {
    yield* putResolve(action)
  } catch (error) {
    rethrowInterrupt(error)
    logger.error(`the trip and its navigation are out of step: ${describeError(error)}`)
  }
}
