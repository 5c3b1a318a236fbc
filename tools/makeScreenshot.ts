// Takes the screenshot for the README: node tools/run.mjs tools/makeScreenshot.ts
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import 'app/polyfills'
import { launchChromium } from '../e2e/findChromium'
import { logIn } from '../e2e/steps'
import { buildWebApp, serve } from '../e2e/webApp'

const folder = await mkdtemp(join(tmpdir(), 'screenshot-'))
await buildWebApp(folder)
const site = await serve(folder, { APPDEBUG: 'no' })
const browser = await launchChromium()
const page = await browser.newPage({
  viewport: { width: 390, height: 844 },
  permissions: ['geolocation'],
  geolocation: { latitude: 41.6005, longitude: -93.6091 },
})
// At night, the map is dark.
await page.clock.install({ time: new Date().setUTCHours(18, 0, 0, 0) })

await logIn(page, site.url)
// Close the reminder that a log still has to be signed.
await page.getByRole('button', { name: 'CONTINUE' }).click()
await page.getByRole('dialog').waitFor({ state: 'detached' })
await page.getByRole('region', { name: 'Map' }).waitFor()
// The towns appear last.
await page.waitForTimeout(5000)
await page.screenshot({ path: 'assets/dashboard.png', animations: 'disabled' })

await browser.close()
site.close()
await rm(folder, { recursive: true })
