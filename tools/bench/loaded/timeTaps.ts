import type { Locator, Page } from 'playwright-core'
import { median } from '../measure'
import { type DrawnElement, noteScreen } from './noteScreen'

interface Step {
  /** The name of the control that is pressed. */
  pressed: string
  /** The text or name of the heading or control that has to appear. */
  awaited: string
  /** True if a whole screen appears. React alone then draws it, too. */
  isScreen?: boolean
}

const steps: readonly Step[] = [
  { pressed: 'Voice: on', awaited: 'Voice: off' },
  { pressed: 'Voice: off', awaited: 'Voice: on' },
  { pressed: 'Duty status', awaited: 'HOURS OF SERVICE', isScreen: true },
  { pressed: 'BACK', awaited: 'Device status' },
  { pressed: 'TIME NOT DRIVING', awaited: 'CHANGE DUTY', isScreen: true },
  { pressed: 'BACK', awaited: 'Device status' },
  { pressed: 'Trip workflow', awaited: 'TRIP WORKFLOW', isScreen: true },
  { pressed: 'BACK', awaited: 'Device status' },
  { pressed: 'Device status', awaited: 'CONNECT YOUR ELD', isScreen: true },
  { pressed: 'BACK', awaited: 'Device status' },
  { pressed: 'Messages', awaited: 'MESSAGES' },
  { pressed: 'Ruth Calloway', awaited: 'Write a message', isScreen: true },
  { pressed: 'BACK', awaited: 'MESSAGES' },
  { pressed: 'CLOSE', awaited: 'Device status', isScreen: true },
  { pressed: 'MENU', awaited: 'Log History' },
  { pressed: 'Log History', awaited: 'LOG HISTORY', isScreen: true },
  { pressed: 'MENU', awaited: 'Log History' },
  { pressed: "Today's Trip", awaited: 'Device status', isScreen: true },
]

/** Milliseconds after the tap. */
interface Times {
  /** When the page changed. */
  answered: number
  /** When the awaited element appeared. */
  done: number
}

export interface Tap extends Step {
  /** This includes the time in which the browser loads and compiles what it shows. */
  first: Times
  /** The medians of all later taps. */
  later: Times
}

/** Presses the controls in turn for a number of rounds. Also notes the screens that appear. */
export async function timeTaps(page: Page, rounds: number) {
  const times = new Map<Step, Times[]>(steps.map(step => [step, []]))
  const screens = new Map<string, DrawnElement>()
  for (let round = 0; round < rounds; round++) {
    for (const [{ pressed, awaited, isScreen }, some] of times) {
      some.push(await timeTap(page, findControl(page, pressed), awaited))
      // The driver taps again after seeing the result.
      await page.waitForTimeout(700)
      if (isScreen) screens.set(awaited, await noteScreen(page))
    }
  }
  const taps = [...times].map(([step, [first, ...later]]): Tap => {
    const find = (name: keyof Times) => median(later.map(time => time[name]))
    return { ...step, first: first!, later: { answered: find('answered'), done: find('done') } }
  })
  return { taps, screens }
}

const findControl = (page: Page, name: string) =>
  page.locator('[role=button]:not([inert] *)').and(page.getByRole('button', { name })).first()

/** Measures the time from the event of the finger until the browser has drawn the result. */
export async function timeTap(page: Page, control: Locator, awaited: string): Promise<Times> {
  const watch = await page.evaluateHandle(name => {
    const isThere = () =>
      [
        ...document.querySelectorAll('[role=button], [role=heading], [role=textbox], textarea'),
      ].some(
        element =>
          `${element.getAttribute('aria-label')} ${element.textContent}`.includes(name) &&
          !element.closest('[inert]') &&
          element.checkVisibility({ visibilityProperty: true }),
      )
    const watchTap = async () => {
      const { target, timeStamp } = await new Promise<Event>(resolve =>
        addEventListener('click', resolve, { capture: true, once: true }),
      )
      const pressed = (target as Element).closest('button, [role=button]')!
      let hasChanged = false
      const observer = new MutationObserver(changes => {
        // Ignore the highlight of the pressed control.
        hasChanged ||= changes.some(change => !pressed.contains(change.target))
      })
      observer.observe(document.body, { subtree: true, childList: true, attributes: true })
      let answered: number | undefined
      while (true) {
        await new Promise(requestAnimationFrame)
        const [isAnswered, isDone] = [hasChanged, isThere()]
        // The task after a frame runs once the frame is drawn, before any other task.
        const now = await scheduler.postTask(() => performance.now(), { priority: 'user-blocking' })
        const passed = now - timeStamp
        if (isAnswered) answered ??= passed
        // Some controls only change themselves.
        if (isDone) return { answered: answered ?? passed, done: passed }
      }
    }
    return { times: watchTap() }
  }, awaited)
  await control.click()
  return watch.evaluate(({ times }) => times)
}
