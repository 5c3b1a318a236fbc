import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { Config } from 'app/core/Config'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import type { Dispatch } from 'app/types'
import { BackendServer } from 'simulation/backend/BackendServer'
import { SwitchedNetwork } from 'simulation/backend/SwitchedNetwork'
import { demoDriver } from 'simulation/backend/seed'
import { createDataFolder, startApplication } from './application'

/** For tests: the demo driver logged in, and the carrier's office within reach. */
export async function startPhoneWithOffice() {
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  // Each test asks for changes of its own.
  server.db.changeRequests.load([])
  const phone = await startPhoneOf(server)
  await phone.dispatch(login(demoDriver))
  await phone.dispatch(markUserAsLoggedIn())
  const driver = { driver_email: demoDriver.email }
  return { ...phone, server, office: server.office, driver }
}

/** An empty phone, or the one that keeps its data in the folder. Its network can be switched off. */
export async function startPhoneOf(server: BackendServer, folder?: string, { isOff = false } = {}) {
  const network = new SwitchedNetwork()
  network.isOff = isOff
  const backend = createClientOf(server, network)
  const app = startApplication({ backend }, folder)
  await app.hasStarted()
  return { ...app, ...app.services, backend, network }
}

/** Brings the demo driver onto the phone, even from another one. */
export async function logIn({ dispatch }: { dispatch: Dispatch }) {
  await dispatch(login({ ...demoDriver, force: true }))
  await dispatch(markUserAsLoggedIn())
}

/** How a phone reaches the server. */
export function createClientOf(server: BackendServer, network = new SwitchedNetwork()) {
  const { API_URL: apiUrl } = Config
  return createHttpBackend({
    apiUrl,
    operationsPerSecond: Infinity,
    fetch: (url, init = {}) => network.fetch(server, String(url).slice(apiUrl.length), init),
  })
}
