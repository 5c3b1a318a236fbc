import { cpSync, mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { configureLogging } from 'app/configureLogging'
import { Config } from 'app/core/Config'
import { Emitter } from 'app/core/Emitter'
import { configureCategories, formatRecord, type LogRecord } from 'app/core/logging'
import { createServices } from 'app/createServices'
import { BackendError } from 'app/models/BackendError'
import { mainSaga } from 'app/sagas'
import type { Backend, BackendEvents, HttpResponse } from 'app/services/backend/types'
import { ChatService } from 'app/services/chat/ChatService'
import type { ActionContext, Services } from 'app/types'
import { onTestFinished, vi } from 'vitest'

/** Starts the app without screens until the end of the test. By default, the phone is empty. */
export function startApplication(overrides: Partial<Services> = {}, folder = createDataFolder()) {
  process.env.APP_DATA_FOLDER = folder
  const logging = configureLogging()
  const lines: string[] = []
  const memory = { handle: (record: LogRecord) => lines.push(formatRecord(record).slice(25)) }
  configureCategories({
    root: { level: 'DEBUG', handlers: [logging.handlers.file, memory] },
    'app.sagas.user.lifecycle': { level: 'TRACE' },
  })

  const services = Object.assign(createServices(logging), { backend: createBackend() }, overrides)
  services.chat = new ChatService(services.backend)
  const { store } = services
  const task = services.runSaga(mainSaga)
  const end = async () => {
    task.cancel()
    await task.done
    await services.db.close().catch(() => {})
    await logging.close()
  }
  onTestFinished(end)
  return {
    ...store,
    /** The services that function actions and tasks get. Changes take effect there. */
    services: services as Services as ActionContext,
    task,
    folder,
    /** The level, category and message of each log record. */
    lines,
    end,
    /** Waits until a driver can log in. */
    hasStarted: () =>
      vi.waitFor(() => {
        const { fatalError, loadingState } = store.getState().app
        if (fatalError) throw fatalError
        const isReady = lines.some(line => line.endsWith('waiting for a user login'))
        if (!isReady) throw new Error(`the start hangs at ${loadingState.name}`)
      }, 15_000),
  }
}

export function createDataFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'korvanta-test-'))
  // Files that are still being written can appear in the folder after it was emptied.
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }))
  return folder
}

/** Copies everything that would be on the phone's disk if its power went now. */
export function copyDataFolder(folder: string) {
  const copy = createDataFolder()
  // Skip temporary files, which can disappear while they are copied.
  cpSync(folder, copy, { recursive: true, filter: source => !source.endsWith('.new') })
  return copy
}

/** Returns a backend with only these operations. All others fail as if there were no network. */
export function createBackend(operations: Partial<Backend> = {}) {
  const emitter = new TestEmitter()
  const backend = {
    initialize: async () => {},
    ...operations,
    addListener: emitter.addListener.bind(emitter),
    removeListener: emitter.removeListener.bind(emitter),
    answer: (response: HttpResponse) => emitter.emit('response', response),
  }
  const fail = async () => {
    throw new BackendError(BackendError.ConnectionFailed)
  }
  return new Proxy(backend as typeof backend & Backend, {
    get: (_, name) => Reflect.get(backend, name) ?? fail,
  })
}

/** Returns a response that arrives now from a backend whose clock shows this time. */
export function createResponse(
  backendTime: Temporal.Instant,
  request: Partial<HttpResponse['request']> = {},
) {
  const sentTime = Temporal.Instant.fromEpochMilliseconds(Date.now())
  const url = `${Config.API_URL}/v1/ping`
  return {
    request: { method: 'POST', url, headers: {}, sentTime, ...request },
    status: 200,
    headers: new Headers({ Date: new Date(backendTime.epochMilliseconds).toUTCString() }),
    xrid: '-',
    receivedTime: sentTime,
    json: {},
  } satisfies HttpResponse
}

class TestEmitter extends Emitter<BackendEvents> {
  declare emit: Emitter<BackendEvents>['emit']
}
