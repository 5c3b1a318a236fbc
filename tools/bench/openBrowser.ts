import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { findDemoDriver } from 'simulation/backend/seed'
import { findChromium } from '../../e2e/findChromium'
import { logIn } from '../../e2e/steps'
import { buildWebApp, driverBuild, serve } from '../../e2e/webApp'
import { listen } from '../backend/listen'
import { makeLogs } from './sync'

interface Options {
  logs?: Awaited<ReturnType<typeof makeLogs>>
  /** Settings that differ from those of a driver's build. */
  settings?: Record<string, string>
  /** Runs before the driver logs in. */
  prepare?: (backend: BackendServer) => Promise<void>
  /** Arguments for the browser. */
  args?: string[]
}

/** Opens the app on the dashboard, with a driver who has full logs. */
export async function openBrowser({ logs, settings, prepare, args }: Options = {}) {
  const folder = await mkdtemp(join(tmpdir(), 'page-bench-'))
  await buildWebApp(folder, driverBuild, ['--source-maps'])
  const { backend, url, close } = await listen({ folder: join(folder, 'backend') })
  const driver = findDemoDriver(backend.db)
  backend.db.logBooks.save({ id: driver.id, hos_snapshot: null, ...(logs ?? (await makeLogs())) })
  // Change requests would refer to the logs that were replaced.
  backend.db.changeRequests.load([])
  await prepare?.(backend)
  const site = await serve(folder, { API_URL: url, ...settings })
  // Without a folder of its own, a browser reads its files many times slower.
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), {
    ...(await findChromium()),
    args,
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
