import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { build, type Rollup } from 'vite'
import { median, throttleProcessor } from '../measure'
import type { DrawnElement } from './noteScreen'
import { timeTap } from './timeTaps'

declare const bareReact: typeof import('./bareReact')

/** Measures how long React alone takes to draw each screen after a press (median of all rounds). */
export async function timeFloor(
  app: Page,
  screens: ReadonlyMap<string, DrawnElement>,
  rounds: number,
) {
  const page = await openEmptyPage(app)
  const floors = new Map<string, number>()
  for (const [awaited, screen] of screens) {
    const times: number[] = []
    for (let round = 0; round < rounds; round++) {
      await page.evaluate(screen => bareReact.show(screen), screen)
      const { done } = await timeTap(page, page.getByRole('button', { name: 'Draw' }), awaited)
      times.push(done)
    }
    // The first time doesn't count, as with the taps.
    floors.set(awaited, median(times.slice(1)))
  }
  await page.close()
  return floors
}

/** Opens a page with the app's styles that is just as slow. */
async function openEmptyPage(app: Page) {
  const styles = await app.evaluate(() =>
    [...document.styleSheets].flatMap(sheet => [...sheet.cssRules].map(rule => rule.cssText)),
  )
  const page = await app.context().newPage()
  await page.addStyleTag({ content: styles.join('\n') })
  await page.addScriptTag({ content: await bundle('bareReact.ts') })
  await throttleProcessor(page)
  return page
}

async function bundle(file: string) {
  const bundles = await build({
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      lib: { entry: join(import.meta.dirname, file), formats: ['iife'], name: 'bareReact' },
    },
  })
  const [{ output }] = bundles as Rollup.RollupOutput[] as [Rollup.RollupOutput]
  return output[0].code
}
