import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { findDemoDriver } from 'simulation/backend/seed'
import { findChromium } from '../../e2e/findChromium'
import { logIn } from '../../e2e/steps'
import { buildWebApp, driverBuild, serve } from '../../e2e/webApp'
import { listen } from '../backend/listen'
import { makeLogs } from './sync'

/** The application as a driver with full logs has it, logged in and on the dashboard. */
export async function openBrowser() {
  const folder = await mkdtemp(join(tmpdir(), 'page-bench-'))
  await buildWebApp(folder, driverBuild)
  const { backend, url, close } = await listen({ folder: join(folder, 'backend') })
  const driver = findDemoDriver(backend.db)
  backend.db.logBooks.save({ id: driver.id, hos_snapshot: null, ...(await makeLogs()) })
  // It is about the logs that were there before.
  backend.db.changeRequests.load([])
  const site = await serve(folder, { API_URL: url })
  // A browser without a folder of its own reads its files many times slower.
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), {
    ...(await findChromium()),
    viewport: { width: 390, height: 844 },
  })
  const page = await context.newPage()
  await logIn(page, site.url)
  await page.getByRole('button', { name: 'Duty status' }).last().click()
  return {
    folder,
    backend,
    url: site.url,
    context,
    page,
    async close() {
      await context.close()
      site.close()
      await close()
      await rm(folder, { recursive: true })
    },
  }
}
