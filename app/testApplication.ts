/*
 * Runs the real services and the main saga in a test, on a data folder that can be temporary. The
 * folder is set in the environment before logging and services are created. Cleanup is registered
 * with the test, and its hooks run in reverse order, so a temporary folder is removed only after
 * the application has ended.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished, vi } from 'vitest'
import { configureLogging } from './configureLogging'
import { Emitter } from './core/Emitter'
import { configureCategories, formatRecord, type LogRecord } from './core/logging'
import { createServices } from './createServices'
import { LoadingState } from './models/LoadingState'
import { mainSaga } from './sagas'
import type { Backend, BackendEvents, HttpResponse } from './services/backend/types'
import { createUnreachableBackend } from './services/backend/unreachableBackend'
import type { Services } from './services/types'

/**
 * Starts the whole application without its screens, until the end of the test. Without a folder it
 * finds an empty phone.
 */
export function startApplication(overrides: Partial<Services> = {}, folder = createDataFolder()) {
  process.env.APP_DATA_FOLDER = folder
  const logging = configureLogging()
  const lines: string[] = []
  const memory = { handle: (record: LogRecord) => lines.push(formatRecord(record).slice(25)) }
  configureCategories({ root: { level: 'TRACE', handlers: [logging.handlers.file, memory] } })

  // The overrides go into the same object that `createServices` returned, before the main saga
  // starts.
  const services = Object.assign(createServices(logging), overrides)
  const { store } = services
  const task = services.runSaga(mainSaga)
  // The saga has to finish before its database closes, and logging closes last to catch the final
  // records. A test that calls this itself gets a second run at its end; a rejected database close
  // is ignored.
  const end = async () => {
    task.cancel()
    await task.done
    await services.db.close().catch(() => {})
    await logging.close()
  }
  onTestFinished(end)
  return {
    ...services,
    ...store,
    task,
    folder,
    /** Level, category and message of each log record. */
    lines,
    end,
    isRunning: () =>
      vi.waitFor(() => {
        // Throwing makes `waitFor` try again. After 5 seconds the test fails with the last error,
        // which shows the fatal error or the state where loading stopped.
        const { fatalError, loadingState } = store.getState().app
        if (fatalError) throw fatalError
        if (loadingState !== LoadingState.RUNNING) throw new Error(`still at ${loadingState.name}`)
      }, 5000),
  }
}

export function createDataFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'korvanta-test-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

/** A back-end that has only the given operations; the others find no network. */
export function createBackend(operations: Partial<Backend> = {}) {
  const emitter = new TestEmitter()
  // Later arguments win: the given operations replace the unreachable ones, and the listener
  // methods replace both, so `answer` reaches whoever listens to this back-end.
  return Object.assign(createUnreachableBackend(), operations, {
    addListener: emitter.addListener.bind(emitter),
    removeListener: emitter.removeListener.bind(emitter),
    answer: (response: HttpResponse) => emitter.emit('response', response),
  })
}

class TestEmitter extends Emitter<BackendEvents> {
  /**
   * `declare` creates no field, so the inherited method stays in place.
   */
  declare emit: Emitter<BackendEvents>['emit']
}
