import { refreshApprovedCarriers } from 'app/actions/carrierSelection'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { Config } from 'app/core/Config'
// Loaded here already: it takes long enough to count as a hanging test.
import '../backend/BackendServer'
import type { Services } from 'app/types'
import { createMockBackend } from '../backend/createMockBackend'
import { demoDriver } from '../backend/seed'
import { startApplication } from './application'

/** For tests: a phone and a back-end that answers at once. Both keep their data in the folder. */
export async function startPhone(folder?: string, services: Partial<Services> = {}) {
  const backend = createMockBackend({ apiUrl: Config.API_URL })
  backend.delays = { long: 0, medium: 0, short: 0 }
  const app = startApplication({ backend, ...services }, folder)
  await app.hasStarted()
  return { ...app, ...app.services, backend }
}

/** The same with the demo driver logged in. */
export async function startPhoneWithDriver(services?: Partial<Services>) {
  const phone = await startPhone(undefined, services)
  const { dispatch } = phone
  await dispatch(login(demoDriver))
  await dispatch(refreshApprovedCarriers())
  await dispatch(markUserAsLoggedIn())
  return phone
}
