import { refreshApprovedCarriers } from 'app/actions/carrierSelection'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { Config } from 'app/core/Config'
// Loading this takes so long that it would count as a hanging test, so load it in advance.
import '../backend/BackendServer'
import type { Services } from 'app/types'
import { createMockBackend } from '../backend/createMockBackend'
import { demoDriver } from '../backend/seed'
import { startApplication } from './application'

/** Starts a phone and a backend that answers immediately. Both keep their data in the folder. */
export async function startPhone(folder?: string, services: Partial<Services> = {}) {
  const backend = createMockBackend({ apiUrl: Config.API_URL })
  backend.delays = { long: 0, medium: 0, short: 0 }
  const app = startApplication({ backend, ...services }, folder)
  await app.hasStarted()
  return { ...app, ...app.services, backend }
}

/** Starts a phone on which the demo driver is logged in. */
export async function startPhoneWithDriver(services?: Partial<Services>) {
  const phone = await startPhone(undefined, services)
  const { dispatch } = phone
  await dispatch(login(demoDriver))
  await dispatch(refreshApprovedCarriers())
  await dispatch(markUserAsLoggedIn())
  return phone
}
