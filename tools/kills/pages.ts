import { join } from 'node:path'
import type { ActionContext } from 'app/types'
import { chromium, type Page } from 'playwright-core'
import { findChromium } from '../../e2e/findChromium'
import { buildWebApp, serve } from '../../e2e/webApp'
import { type StartWriter, writeForever } from './writeForever'

/** Opens the application in a browser that keeps its files in the folder. */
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
    await page.exposeFunction('report', report)
    await page.goto(site.url)
    // It never ends by itself.
    page.evaluate(`(${writeInPage})(${writeForever})`).catch(() => {})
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
  const crashed = page.waitForEvent('crash')
  session.send('Page.crash').catch(() => {})
  await crashed
  await page.close()
}

/** Runs in the page. Only an action gets at the database, and only React knows the store. */
async function writeInPage(write: typeof writeForever) {
  const { report } = globalThis as unknown as { report: Parameters<typeof writeForever>[1] }
  const store = await findStore()
  await store.dispatch(({ db }) => write(db, report))

  async function findStore(): Promise<Pick<ActionContext, 'dispatch' | 'getState'>> {
    for (;;) {
      const root = document.getElementById('root') as object
      const [, container] =
        Object.entries(root).find(([key]) => key.startsWith('__reactContainer')) ?? []
      for (let fiber = container; fiber; fiber = fiber.child) {
        const store = fiber.memoizedProps?.store
        if (store?.getState().app.loadingState.name === 'RUNNING') return store
      }
      await new Promise(resolve => setTimeout(resolve, 20))
    }
  }
}
