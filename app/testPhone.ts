import { refreshApprovedCarriers } from './actions/carrierSelection'
import { login } from './actions/onboarding'
import { markUserAsLoggedIn } from './actions/profile'
import { Config } from './core/Config'
// Loaded here already: it takes long enough to count as a hanging test.
import './services/backend/mock/BackendServer'
import { createMockBackend } from './services/backend/mock/createMockBackend'
import { demoDriver } from './services/backend/mock/seed'
import { startApplication } from './testApplication'

/** For tests: a phone and a back-end that answers at once. Both keep their data in the folder. */
export async function startPhone(folder?: string) {
  const backend = createMockBackend({ apiUrl: Config.API_URL })
  backend.delays = { long: 0, medium: 0, short: 0 }
  const app = startApplication({ backend }, folder)
  await app.hasStarted()
  return { ...app, ...app.services, backend }
}

/** The same with the demo driver logged in. */
export async function startPhoneWithDriver() {
  const phone = await startPhone()
  const { dispatch } = phone
  await dispatch(login(demoDriver))
  await dispatch(refreshApprovedCarriers())
  await dispatch(markUserAsLoggedIn())
  return phone
}
