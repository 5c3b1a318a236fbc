/*
 * Times an inspection in the browser: five rounds of opening the first day and paging back three
 * days, then one PDF download. The presses must follow the app's screens, so each round but the
 * last leaves through DONE, and the last is left just before the PDF part. Days are timed inside
 * the page, while the PDF is timed from here and paired with the long tasks that the page
 * collected.
 */
import type { Page } from 'playwright-core'
import { drive } from '../../e2e/steps'
import { eventsPerLog } from './dailyLog'
import { median, slowdownFactor, throttleProcessor } from './measure'
import { openBrowser } from './openBrowser'

const rounds = 5

/** Times in which the page was blocked, in milliseconds. */
interface Stretches {
  stretches: number[]
}

/** Measures how long an officer waits for the first day, for another day, and for the PDF. */
export async function bench(report: (line: string) => void) {
  const { page, close } = await openBrowser()
  const { press } = drive(page)
  await press('BACK')
  await press('MENU')
  await press('DOT Inspection')
  await press('VIEW LOGS ON PHONE')
  // The slowdown starts after the menus, which aren't measured.
  await throttleProcessor(page)
  report(`eight days of ${eventsPerLog} events, processor ${slowdownFactor} times slower`)

  const [opening, paging]: number[][] = [[], []]
  for (let round = 0; round < rounds; round++) {
    await press('CONFIRM')
    opening.push(await timeDay(page, 'BEGIN INSPECTION'))
    // Five rounds give 5 openings and 15 steps to another day.
    for (let day = 1; day < 4; day++) paging.push(await timeDay(page, 'Previous day'))
    if (round < rounds - 1) await press('DONE')
  }
  const describe = (times: number[]) =>
    `${median(times).toFixed(0)} ms, at most ${Math.max(...times).toFixed(0)} ms`
  report(`from BEGIN INSPECTION to the first day: ${describe(opening)}`)
  report(`from there to another day: ${describe(paging)}`)

  await press('DONE')
  await press('CONFIRM')
  await press('BEGIN INSPECTION')
  // Installed just before SHARE, because an observer without the `buffered` option reports only
  // tasks that come after it. The days measured above therefore stay out of the PDF's figure.
  await page.evaluate(() => {
    const stretches: number[] = []
    const observer = new PerformanceObserver(list => {
      for (const { duration } of list.getEntries()) stretches.push(duration)
    })
    observer.observe({ type: 'longtask' })
    Object.assign(window, { stretches })
  })
  const start = performance.now()
  // The wait begins before the press, since a download that started earlier would be missed.
  await Promise.all([page.waitForEvent('download'), press('SHARE')])
  const seconds = (performance.now() - start) / 1000
  const stretches = await page.evaluate(() => (window as unknown as Stretches).stretches)
  report(
    `its PDF: ${seconds.toFixed(1)} s, longest stretch ${Math.max(0, ...stretches).toFixed(0)} ms`,
  )
  await close()
}

/** Measures the time until another day is drawn. */
const timeDay = (page: Page, name: string) =>
  page.evaluate(async name => {
    const findDay = () => document.querySelector('[role=heading][aria-live]')?.textContent
    const buttons = [...document.querySelectorAll<HTMLElement>('[role=button]')]
    // The name must equal the whole label or the whole text, and the last match is taken. It comes
    // in as an argument because this function runs in the page, where the module's variables don't
    // exist.
    const button = buttons.findLast(({ ariaLabel, textContent }) =>
      [ariaLabel, textContent].includes(name),
    )!
    const before = findDay()
    const start = performance.now()
    button.click()
    // The press has to change the heading's text, since only that ends the loop. A missing heading
    // reads as undefined, so its first appearance counts as a change too.
    while (findDay() === before) await new Promise(requestAnimationFrame)
    // The browser has drawn it by the frame after next.
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, name)
