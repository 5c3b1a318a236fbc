/*
 * Runs the endless writer inside pages of the built web app. The pages share one context and
 * profile, so a new page finds the database that the crashed one left. A page is loaded first,
 * then gets the writer as text, and the app's store starts it through an action.
 */
import { join } from 'node:path'
import type { ActionContext } from 'app/types'
import { chromium, type Page } from 'playwright-core'
import { findStore } from '../../e2e/appStore'
import { findChromium } from '../../e2e/findChromium'
import { buildWebApp, serve } from '../../e2e/webApp'
import { type StartWriter, writeForever } from './writeForever'

/** Opens the app in a browser that keeps its files in the folder. */
export async function openBrowser(folder: string) {
  const siteFolder = join(folder, 'site')
  await buildWebApp(siteFolder)
  const site = await serve(siteFolder)
  const context = await chromium.launchPersistentContext(
    join(folder, 'profile'),
    await findChromium(),
  )
  const startWriter: StartWriter = async report => {
    const page = await context.newPage()
    page.setDefaultTimeout(60_000)
    await page.exposeFunction('report', report)
    await page.goto(site.url)
    const store = await findStore(page)
    // In this text, `report` means the function that was exposed to the page above.
    const write = await page.evaluateHandle<(db: ActionContext['db']) => Promise<void>>(
      `db => (${writeForever})(db, report)`,
    )
    // Only actions have access to the database. This one never ends.
    store.evaluate(({ dispatch }, write) => dispatch(({ db }) => write(db)), write).catch(() => {})
    return () => crash(page)
  }
  return {
    startWriter,
    async close() {
      await context.close()
      site.close()
    },
  }
}

async function crash(page: Page) {
  const session = await page.context().newCDPSession(page)
  // Listen before sending, or the crash could go unnoticed and the wait would fail.
  const crashed = page.waitForEvent('crash')
  session.send('Page.crash').catch(() => {})
  await crashed
  await page.close()
}
