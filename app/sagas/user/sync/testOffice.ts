/*
 * Runs the whole app against a mock backend in the same process, through the real HTTP client with
 * its `fetch` replaced. The server must be initialized and the app started before the login, which
 * already sends requests.
 */
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { Config } from 'app/core/Config'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { BackendServer } from 'app/services/backend/mock/BackendServer'
import { fetchFrom } from 'app/services/backend/mock/fetchFrom'
import { demoDriver } from 'app/services/backend/mock/seed'
import { createDataFolder, startApplication } from 'app/testApplication'

/** For tests: the demo driver logged in, and the carrier's office within reach. */
export async function startPhoneWithOffice() {
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  const { API_URL: apiUrl } = Config
  const backend = createHttpBackend({
    apiUrl,
    operationsPerSecond: Infinity,
    // The mock server gets only what follows the API URL, so every requested URL has to begin with
    // it.
    fetch: (url, init = {}) => fetchFrom(server, String(url).slice(apiUrl.length), init),
  })
  const app = startApplication({ backend })
  await app.hasStarted()
  await app.dispatch(login(demoDriver))
  await app.dispatch(markUserAsLoggedIn())
  const driver = { driver_email: demoDriver.email }
  return { ...app, ...app.services, server, office: server.office, driver }
}
