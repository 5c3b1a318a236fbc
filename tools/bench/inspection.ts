/*
 * Walks through the app to a new inspection of a truck, then opens and leaves the list of its
 * parts again and again on a slowed processor. Each opening is timed inside the page by
 * `openParts`, so messages between this process and the browser don't count.
 */
import type { Page } from 'playwright-core'
import { typeInto } from '../../e2e/steps'
import { median, slowdownFactor, throttleProcessor } from './measure'
import { openBrowser } from './openBrowser'

const rounds = 15

/** Measures the time from pressing "Add Vehicle Defect" until the parts of a truck appear. */
export async function bench(report: (line: string) => void) {
  const { page, close } = await openBrowser()
  // A name also matches as part of a longer one, so several controls may fit. The last in the
  // document is pressed.
  const press = (name: string) =>
    page.getByRole('button', { name }).or(page.getByRole('radio', { name })).last().click()
  await press('BACK')
  await press('MENU')
  await press('Vehicle Inspection')
  await press('NEW')
  await press('Vehicle: none')
  await typeInto(page, 'SEARCH VEHICLES', 'PL')
  await press('Search')
  await press('PL-102')
  await press('CONFIRM')
  await typeInto(page, 'LOCATION', 'Kansas City, MO')
  await typeInto(page, 'ODOMETER', '188204')
  await press('CONTINUE')
  await page.getByText('There is no inspection report for the vehicle.').waitFor()
  await press('CONTINUE')
  await page.getByText('ADD A TRAILER').waitFor()

  // Slowed only now, so that the way here runs at full speed.
  await throttleProcessor(page)
  const times: number[] = []
  for (let round = 0; round < rounds; round++) {
    times.push(await openParts(page))
    await press('BACK')
    // If the old list were still there, the next `openParts` would find its text at once and
    // measure little more than two frames.
    await page.getByText('Brakes - Service').waitFor({ state: 'detached' })
  }
  report(
    `list of a truck's parts, processor ${slowdownFactor} times slower: ${median(times).toFixed(0)} ms, at most ${Math.max(...times).toFixed(0)} ms`,
  )
  await close()
}

const openParts = (page: Page) =>
  page.evaluate(async () => {
    const buttons = [...document.querySelectorAll<HTMLElement>('[role=button]')]
    const button = buttons.findLast(({ textContent }) => textContent.includes('Add Vehicle Defect'))
    const start = performance.now()
    button!.click()
    // The other parts are below the visible ones.
    while (!document.body.textContent.includes('Brakes - Service')) {
      await new Promise(requestAnimationFrame)
    }
    // The browser has drawn it by the frame after next.
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  })
