/*
 * Lets the office request a change to a log, walks through the app to that request, and times
 * fifteen presses of its button until the graph is redrawn. The request has to exist before
 * REFRESH is pressed, or there would be no edit to open. The timing runs inside the page, so
 * messages between this process and the browser don't count.
 */
import type { Page } from 'playwright-core'
import { demoDriver } from 'simulation/backend/seed'
import { logCount } from './dailyLog'
import { median, slowdownFactor, throttleProcessor } from './measure'
import { openBrowser } from './openBrowser'

const rounds = 15

/** Measures the time from accepting an edit until the graph shows the result. */
export async function bench(report: (line: string) => void) {
  const { backend, page, close } = await openBrowser()
  const press = (name: string) => page.getByRole('button', { name }).last().click()
  // Both the second last log and an event of type 1 in it must exist, or the destructuring throws.
  // The request then asks for code 4 on that event.
  const { date, eld_events } = backend.db.logBooks.all()[0].logs.at(-2)!
  const { sequence_no } = eld_events!.findLast(event => event.event_type === 1)!
  await backend.office.requestChange({
    driver_email: demoDriver.email,
    date,
    type: 'EDIT_ELD_EVENT',
    payload: { eld_event: { sequence_no, event_code: 4 } },
  })
  await press('BACK')
  await press('MENU')
  await press('Log History')
  await press('REFRESH')
  await press('Pending Issue')
  await press('Fleet Manager Log Edits')
  await page.getByRole('button', { name: 'ACCEPT' }).waitFor()

  await throttleProcessor(page)
  const times: number[] = []
  // Presses alternate, so eight of the fifteen accept the edit and seven withdraw it.
  for (let round = 0; round < rounds; round++) times.push(await accept(page))
  report(
    `from ACCEPT to the changed graph with ${logCount} full logs, processor ${slowdownFactor} times slower: ${median(times).toFixed(0)} ms, at most ${Math.max(...times).toFixed(0)} ms`,
  )
  await close()
}

/** Every second press withdraws the acceptance, which takes the same work. */
const accept = (page: Page) =>
  page.evaluate(async () => {
    // Looked up in every round, because a redraw may have replaced the elements.
    const graph = [...document.querySelectorAll('[aria-label^=Graph]')].at(-1)!
    const button = [...document.querySelectorAll<HTMLElement>('[aria-pressed]')].at(-1)!
    const start = performance.now()
    // The observer is in place before the click, so a change made during the click is noticed too.
    // It watches only the graph's own label, so the press has to write that label for the wait to
    // end.
    const changed = new Promise(resolve =>
      new MutationObserver(resolve).observe(graph, { attributeFilter: ['aria-label'] }),
    )
    button.click()
    await changed
    // The browser has drawn it by the frame after next.
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  })
