/*
 * Creates the services and runs the main saga on them, then lets the caller wait for the saga's
 * task or cancel it. `start` still throws after `cancel`, because `task` stays set. Before
 * `start`, `wait` resolves to undefined.
 */
import { configureLogging } from './configureLogging'
import type { TaskHandle } from './core/tasks'
import { createServices } from './createServices'
import { mainSaga } from './sagas'
import type { Services } from './types'

/** Runs the app, which can only be started once in a process. */
export class MainTask {
  services?: Services
  task?: TaskHandle
  result: unknown

  start() {
    if (this.task) throw new Error('main is already started')
    this.services = createServices(configureLogging())
    this.task = this.services.runSaga(mainSaga)
    return this.services
  }

  async wait() {
    this.result = await this.task?.done
    return this.result
  }

  cancel() {
    this.task?.cancel()
  }
}
