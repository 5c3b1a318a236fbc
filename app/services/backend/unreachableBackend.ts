import { Emitter } from 'app/core/Emitter'
import { BackendError } from 'app/models/BackendError'
import type { Backend, BackendEvents } from './types'

const operations: Partial<Backend> = { initialize: async () => {} }

const fail = async () => {
  throw new BackendError(BackendError.ConnectionFailed)
}

/** Stands in for a client: to the application it looks as if there were no network. */
export const createUnreachableBackend = () =>
  new Proxy(Object.assign(new Emitter<BackendEvents>(), operations) as unknown as Backend, {
    get: (backend, name) => Reflect.get(backend, name) ?? fail,
  })
