import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { Config } from 'app/core/Config'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import type { Dispatch } from 'app/types'
import { BackendServer } from 'simulation/backend/BackendServer'
import { SwitchedNetwork } from 'simulation/backend/SwitchedNetwork'
import { demoDriver } from 'simulation/backend/seed'
import { createDataFolder, startApplication } from './application'

/** Starts a phone on which the demo driver is logged in, with the carrier's office. */
export async function startLoggedInPhone() {
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  // Each test creates its own change requests.
  server.db.changeRequests.load([])
  const phone = await startPhoneOf(server)
  await phone.dispatch(login(demoDriver))
  await phone.dispatch(markUserAsLoggedIn())
  const driver = { driver_email: demoDriver.email }
  return { ...phone, server, office: server.office, driver }
}

/** Starts an empty phone, or the one with this data folder. Its network can be switched off. */
export async function startPhoneOf(server: BackendServer, folder?: string, { isOff = false } = {}) {
  const network = new SwitchedNetwork()
  network.isOff = isOff
  const backend = createClientOf(server, network)
  const app = startApplication({ backend }, folder)
  await app.hasStarted()
  return { ...app, ...app.services, backend, network }
}

/** Logs the demo driver or another one in, even if another phone has the driver. */
export async function logIn({ dispatch }: { dispatch: Dispatch }, email = demoDriver.email) {
  await dispatch(login({ ...demoDriver, email, force: true }))
  await dispatch(markUserAsLoggedIn())
}

/** Returns a client that sends its requests to this server. */
export function createClientOf(server: BackendServer, network = new SwitchedNetwork()) {
  const { API_URL: apiUrl } = Config
  return createHttpBackend({
    apiUrl,
    operationsPerSecond: Infinity,
    fetch: (url, init = {}) => network.fetch(server, String(url).slice(apiUrl.length), init),
  })
}
