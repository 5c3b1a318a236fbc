import { Model } from 'app/models/RecordBase'
import { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import type { Page } from 'playwright-core'
import { demoDriver } from 'simulation/backend/seed'
import { median, slowdownFactor, throttleProcessor } from './measure'
import { openBrowser } from './openBrowser'
import { createLongPlan } from './trips'

const rounds = 7

/** Measures the time from a press until the trip appears, and until a task is shown as done. */
export async function bench(report: (line: string) => void) {
  const { backend, page, close } = await openBrowser()
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  const { version: _, ...payload } = Model.serialize(planWithQuickTasks()) as { version: number }
  await backend.office.dispatchTrip({ driver_email: demoDriver.email, payload })
  await page.reload()
  await press('REVIEW YOUR TRIP')
  await press('START TRIP')
  await page.getByText('ACTIVE TRIP').waitFor()
  await press('BACK')
  await page.getByText('PRE TRIP').waitFor({ state: 'detached' })

  await throttleProcessor(page)
  const openings: number[] = []
  const completions: number[] = []
  for (let round = 0; round < rounds; round++) {
    const task = `START Check ${round}`
    openings.push(await measure(page, 'Trip workflow', task, true))
    // The other steps are drawn in idle time.
    await page.waitForTimeout(1000)
    completions.push(await measure(page, task, task, false))
    await press('BACK')
    await page.getByText('PRE TRIP').waitFor({ state: 'detached' })
  }
  const describe = (times: number[]) =>
    `${median(times).toFixed(0)} ms, at most ${Math.max(...times).toFixed(0)} ms`
  report(
    `a trip of 30 stops opens, processor ${slowdownFactor} times slower: ${describe(openings)}`,
  )
  report(`a task is shown as done: ${describe(completions)}`)
  await close()
}

/** Adds tasks without a form, which one press completes. */
function planWithQuickTasks() {
  const plan = createLongPlan()
  const checks = Array.from(
    { length: rounds },
    (_, index) =>
      new TripWorkflowTask({
        id: `check-${index}`,
        title: `Check ${index}`,
        type: 'form',
        required: true,
        displayCategory: 'trip',
      }),
  )
  return plan.clone({ tasks: [...checks, ...plan.tasks] })
}

/** Measures the time from pressing a button until another one has appeared or is gone. */
const measure = (page: Page, pressed: string, awaited: string, isThere: boolean) =>
  page.evaluate(
    async ([pressed, awaited, isThere]) => {
      const find = (label: string) =>
        [...document.querySelectorAll<HTMLElement>(`[aria-label="${label}"]`)].at(-1)
      const start = performance.now()
      find(pressed)!.click()
      while (Boolean(find(awaited)) !== isThere) await new Promise(requestAnimationFrame)
      // The browser has drawn it by the frame after next.
      await new Promise(requestAnimationFrame)
      await new Promise(requestAnimationFrame)
      return performance.now() - start
    },
    [pressed, awaited, isThere] as const,
  )
