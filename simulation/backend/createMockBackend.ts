/*
 * Joins the app's ordinary HTTP client to a server that runs in the same process. The client's
 * `fetch` is replaced: requests to `apiUrl` wait for an artificial delay and for the server to
 * load, then pass through a network that can be switched off. `initialize` has to run first, since
 * it starts the loading that requests and the asynchronous DEBUG operations wait for. The DEBUG
 * operations bypass the client and call the server's office directly.
 */
import { assert } from 'app/core/assert'
import { sleep } from 'app/core/async/sleep'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { files } from 'app/platform/files'
import type { DebugState } from 'app/reducers/debug'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { mutation } from 'app/services/backend/operation'
import { object, text } from 'app/services/backend/selection'
import type { Backend, UserPassword } from 'app/services/backend/types'
import type { BackendServer } from './BackendServer'
import { SwitchedNetwork } from './SwitchedNetwork'

const logger = getLogger('app.services.backend.mock')

/** A backend inside the app. With its DEBUG operations, developers can act as a carrier. */
export interface MockBackend extends Backend {
  /** In milliseconds: `long` for logins and the like, `medium` for searches, otherwise `short`. */
  delays: { long: number; medium: number; short: number }
  /** If true, the app has no network. */
  simulateConnectionFailed: boolean

  DEBUGGetServer(): Promise<BackendServer>
  DEBUGgetInvitationStatus(): DebugState['mockInvitations']
  DEBUGGetAccounts(): ReturnType<BackendServer['office']['getAccounts']>
  /** The status "DELETE" withdraws the invitation. */
  DEBUGCarrierInviteDriver(
    carrierId: string | number,
    driverEmail: string,
    status?: string,
  ): Promise<void>
  DEBUGCarrierReplyToDriver(
    carrierId: string | number,
    driverEmail: string,
    status: string,
  ): Promise<void>
  DEBUGGetTrips(): DebugState['mockTrips']
  DEBUGDispatchTrip(driverEmail: string): Promise<void>
  DEBUGChangeTrip(id: string): Promise<void>
  DEBUGCancelTrip(id: string): Promise<void>
}

/**
 * Tests for the property that only the mock adds to the client, so it must not be given to another
 * backend.
 */
export const isMockBackend = (backend: object): backend is MockBackend =>
  'simulateConnectionFailed' in backend

/**
 * Returns the same client that a real backend has, with a server that runs in the app and answers
 * requests to `apiUrl`.
 */
export function createMockBackend({ apiUrl }: { apiUrl: string }): MockBackend {
  // Holds the promise rather than the server, so that requests made during loading wait for it
  // instead of failing.
  let loading: Promise<BackendServer> | undefined
  // Set once loading has succeeded, for the DEBUG operations that must answer synchronously. Until
  // then they return empty lists.
  let server: BackendServer | undefined
  // Throws at once if `initialize` hasn't got as far as loading. The callers are async functions,
  // so theirs is a rejected promise.
  const getServer = () => {
    assert(loading, 'the mock back-end is not initialised')
    return loading
  }

  const network = new SwitchedNetwork()

  const client = createHttpBackend({
    apiUrl,
    operationsPerSecond: Infinity,
    // Requests to other addresses go to the global `fetch`, which this method's name doesn't hide.
    // For the rest, the server sees only the path: `apiUrl` followed by "/v1/chat/x" arrives as
    // "/v1/chat/x". The delays are read for each request, so a change to them takes effect
    // immediately.
    async fetch(input, init = {}) {
      const url = String(input)
      if (!url.startsWith(apiUrl)) return fetch(url, init)
      // A chat sends one request after another, and notices on its own whether there is an answer.
      if (!url.startsWith(`${apiUrl}/v1/chat/`)) await sleep(backend.delays[findDelay(init.body)])
      return network.fetch(await getServer(), url.slice(apiUrl.length), init)
    },
  })
  // Must be taken before `Object.assign` replaces `initialize` on the same object. Otherwise the
  // new method would call itself without end.
  const initializeClient = client.initialize.bind(client)

  const backend: MockBackend = Object.assign(client, {
    delays: { long: 1200, medium: 250, short: 99 },
    simulateConnectionFailed: false,

    async initialize(options) {
      await initializeClient()
      // The app's start doesn't wait for this, but requests do.
      loading = load(options)
      // A failure is only logged here. `loading` itself stays rejected, so each request that waits
      // for it fails too.
      loading.then(
        loaded => {
          server = loaded
        },
        error => logger.error(`the mock back-end does not start, error=${describeError(error)}`),
      )
    },

    changeEmail: (credentials, newEmail) => changeEmail(client, credentials, newEmail),

    async DEBUGGetServer() {
      return getServer()
    },
    DEBUGgetInvitationStatus() {
      return {
        driverInitiated: server?.office.getCarrierRequests('driver') ?? [],
        carrierInitiated: server?.office.getCarrierRequests('carrier') ?? [],
      }
    },
    DEBUGGetAccounts() {
      return server?.office.getAccounts() ?? []
    },
    async DEBUGCarrierInviteDriver(carrierId, driver_email, status) {
      const { office } = await getServer()
      await office.inviteDriver({ carrier_id: String(carrierId), driver_email, status })
    },
    async DEBUGCarrierReplyToDriver(carrierId, driver_email, status) {
      const { office } = await getServer()
      await office.answerDriver({ carrier_id: String(carrierId), driver_email, status })
    },
    DEBUGGetTrips() {
      return server?.office.getTrips() ?? []
    },
    async DEBUGDispatchTrip(driver_email) {
      const { office } = await getServer()
      await office.dispatchTrip({ driver_email })
    },
    async DEBUGChangeTrip(id) {
      const { office } = await getServer()
      await office.changeTrip({ id })
    },
    async DEBUGCancelTrip(id) {
      const { office } = await getServer()
      await office.cancelTrip({ id })
    },
  } satisfies Partial<MockBackend>)
  // Replaces the plain value assigned above with an accessor, so that the network's switch is the
  // only state. `Object.assign` couldn't have done this, because it copies what a getter returns
  // and not the getter.
  return Object.defineProperty(backend, 'simulateConnectionFailed', {
    get: () => network.isOff,
    set: (isOff: boolean) => {
      network.isOff = isOff
    },
  })
}

/**
 * Imports the server's module on demand, so it is loaded only when the mock is initialised.
 */
async function load(options?: { reset?: boolean }) {
  const { BackendServer } = await import('./BackendServer')
  const server = new BackendServer(`${files.library}/mockBackend`)
  await server.initialize(options)
  return server
}

const changeEmail = mutation(
  'change_email',
  'ChangeEmailInput',
  { user: object({ id: text }) },
  async (send, credentials: UserPassword, newEmail: string) => {
    await send(credentials, { new_email: newEmail })
  },
)

/**
 * The anchors make the whole name count: "reset_password" is long, but a longer name that merely
 * contains "login" is not.
 */
const longOperation =
  /^(create_app_install|create_driver|login|(forgot|reset|change)_password|change_email|send_report)$/

/**
 * Picks the delay by the operation's first field, past an alias if there is one: "{ result:
 * login(" gives "login", hence `long`. A body that isn't text, such as one with files, has no
 * field to read and counts as `short`.
 */
function findDelay(body: RequestInit['body']) {
  // This is the first field of the operation.
  const field = /\{ (?:\w+: )?(\w+)/.exec(typeof body === 'string' ? body : '')?.[1] ?? ''
  if (longOperation.test(field)) return 'long'
  return field === 'carriers' ? 'medium' : 'short'
}
