import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { Config } from 'app/core/Config'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { BackendServer } from 'simulation/backend/BackendServer'
import { fetchFrom } from 'simulation/backend/fetchFrom'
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

/** An empty phone, or the one that keeps its data in the folder. */
export async function startPhoneOf(server: BackendServer, folder?: string) {
  const backend = createClientOf(server)
  const app = startApplication({ backend }, folder)
  await app.hasStarted()
  return { ...app, ...app.services, backend }
}

/** How a phone reaches the server. */
export function createClientOf(server: BackendServer) {
  const { API_URL: apiUrl } = Config
  return createHttpBackend({
    apiUrl,
    operationsPerSecond: Infinity,
    fetch: (url, init = {}) => fetchFrom(server, String(url).slice(apiUrl.length), init),
  })
}
