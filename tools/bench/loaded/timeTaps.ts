import type { Locator, Page } from 'playwright-core'

/** Each control with what it brings: the text or name of a heading or another control. */
const steps: readonly (readonly [pressed: string, awaited: string])[] = [
  ['Voice: on', 'Voice: off'],
  ['Voice: off', 'Voice: on'],
  ['Duty status', 'HOURS OF SERVICE'],
  ['BACK', 'Device status'],
  ['TIME NOT DRIVING', 'CHANGE DUTY'],
  ['BACK', 'Device status'],
  ['Trip workflow', 'TRIP WORKFLOW'],
  ['BACK', 'Device status'],
  ['Device status', 'CONNECT YOUR ELD'],
  ['BACK', 'Device status'],
  ['Messages', 'MESSAGES'],
  ['Ruth Calloway', 'Write a message'],
  ['BACK', 'MESSAGES'],
  ['CLOSE', 'Device status'],
  ['MENU', 'Log History'],
  ['Log History', 'LOG HISTORY'],
  ['MENU', 'Log History'],
  ["Today's Trip", 'Device status'],
]

/** In milliseconds from the tap. */
export interface Tap {
  name: string
  /** The page has changed. */
  answered: number
  /** What was asked for is there. */
  done: number
}

/** Presses them in turn, so many times. */
export async function timeTaps(page: Page, rounds: number) {
  const taps: Tap[] = []
  for (let round = 0; round < rounds; round++) {
    for (const [pressed, awaited] of steps) {
      const times = await timeTap(page, findControl(page, pressed), awaited)
      taps.push({ name: `${pressed} to ${awaited}`, ...times })
      // The next tap comes when the driver has seen the answer.
      await page.waitForTimeout(700)
    }
  }
  return taps
}

const findControl = (page: Page, name: string) =>
  page.locator('[role=button]:not([inert] *)').and(page.getByRole('button', { name })).first()

/** From the event that the finger causes until the browser has drawn what comes of it. */
async function timeTap(page: Page, control: Locator, awaited: string) {
  const watch = await page.evaluateHandle(name => {
    const isThere = () =>
      [
        ...document.querySelectorAll('[role=button], [role=heading], [role=textbox], textarea'),
      ].some(
        element =>
          `${element.getAttribute('aria-label')} ${element.textContent}`.includes(name) &&
          !element.closest('[inert]'),
      )
    /** What a frame shows has been drawn when the task after it runs. */
    const draw = async () => {
      await new Promise(requestAnimationFrame)
      const { port1, port2 } = new MessageChannel()
      const drawn = new Promise(resolve => {
        port1.onmessage = resolve
      })
      port2.postMessage(null)
      await drawn
      return performance.now()
    }
    const watchTap = async () => {
      const { target, timeStamp } = await new Promise<Event>(resolve =>
        addEventListener('click', resolve, { capture: true, once: true }),
      )
      const pressed = (target as Element).closest('[role=button]')!
      const changed = new Promise<void>(resolve => {
        const observer = new MutationObserver(changes => {
          // That the control itself is lit says nothing yet.
          if (changes.every(change => pressed.contains(change.target))) return
          observer.disconnect()
          resolve()
        })
        observer.observe(document.body, { subtree: true, childList: true, attributes: true })
      })
      const answer = changed.then(draw)
      let done = await draw()
      while (!isThere()) done = await draw()
      // Some controls change nothing but themselves.
      const answered = await Promise.race([answer, done])
      return { answered: answered - timeStamp, done: done - timeStamp }
    }
    return { times: watchTap() }
  }, awaited)
  await control.click()
  return watch.evaluate(({ times }) => times)
}
