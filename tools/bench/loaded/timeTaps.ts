import type { Locator, Page } from 'playwright-core'
import { median } from '../measure'
import { type DrawnElement, noteScreen } from './noteScreen'

interface Step {
  /** The name of a control. */
  pressed: string
  /** The text or name of a heading or another control. */
  awaited: string
  /** It brings a whole screen, which bare React then draws as well. */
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

/** In milliseconds from the tap. */
interface Times {
  /** The page has changed. */
  answered: number
  /** What was asked for is there. */
  done: number
}

export interface Tap extends Step {
  /** The browser still loads and compiles what it shows. */
  first: Times
  /** Medians. */
  later: Times
}

/** Presses them in turn, so many times, and notes the screens that they bring. */
export async function timeTaps(page: Page, rounds: number) {
  const times = new Map<Step, Times[]>(steps.map(step => [step, []]))
  const screens = new Map<string, DrawnElement>()
  for (let round = 0; round < rounds; round++) {
    for (const [{ pressed, awaited, isScreen }, some] of times) {
      some.push(await timeTap(page, findControl(page, pressed), awaited))
      // The next tap comes when the driver has seen the answer.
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

/** From the event that the finger causes until the browser has drawn what comes of it. */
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
        // That the control itself is lit says nothing yet.
        hasChanged ||= changes.some(change => !pressed.contains(change.target))
      })
      observer.observe(document.body, { subtree: true, childList: true, attributes: true })
      let answered: number | undefined
      while (true) {
        await new Promise(requestAnimationFrame)
        const [isAnswered, isDone] = [hasChanged, isThere()]
        // What this frame shows has been drawn when the task after it runs, before any other.
        const now = await scheduler.postTask(() => performance.now(), { priority: 'user-blocking' })
        const passed = now - timeStamp
        if (isAnswered) answered ??= passed
        // Some controls change nothing but themselves.
        if (isDone) return { answered: answered ?? passed, done: passed }
      }
    }
    return { times: watchTap() }
  }, awaited)
  await control.click()
  return watch.evaluate(({ times }) => times)
}
