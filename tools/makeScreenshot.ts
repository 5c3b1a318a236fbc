// Takes the picture of the read-me: node tools/run.mjs tools/makeScreenshot.ts
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import 'app/polyfills'
import { demoDriver } from 'simulation/backend/seed'
import { launchChromium } from '../e2e/findChromium'
import { buildWebApp, serve } from '../e2e/webApp'

const folder = await mkdtemp(join(tmpdir(), 'screenshot-'))
await buildWebApp(folder)
const site = await serve(folder, { APPDEBUG: 'no' })
const browser = await launchChromium()
const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
const press = (name: string) => page.getByRole('button', { name }).click()

await page.goto(site.url)
await press('LOG IN')
await page.getByRole('textbox', { name: 'Email' }).fill(demoDriver.email)
await page.getByRole('textbox', { name: 'Password' }).fill(demoDriver.password)
await press('LOGIN')
await press('DONE')
// Reminds of the log that is still to be signed.
await press('CONTINUE')
await page.getByRole('dialog').waitFor({ state: 'detached' })
await page.screenshot({ path: 'assets/dashboard.png', animations: 'disabled' })

await browser.close()
site.close()
await rm(folder, { recursive: true })
