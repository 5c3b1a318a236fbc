/*
 * Drives the app in a browser and measures a conversation of 5000 messages. It writes the messages
 * straight into the app's store, opens the conversation through the user interface, and then slows
 * the processor down. After that it times arriving messages, counts page changes while typing, and
 * traces frames while swiping. Code passed to `evaluate` runs inside the page, so it sees only its
 * arguments and the page's globals.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Store } from 'app/store'
import type { CDPSession, JSHandle, Page } from 'playwright-core'
import { findStore } from '../../e2e/appStore'
import { median, slowdownFactor, throttleProcessor } from './measure'
import { openBrowser } from './openBrowser'

const messageCount = 5000
const swipes = 40

/** Measures reading and writing in a long conversation. */
export async function bench(report: (line: string) => void) {
  const { page, close } = await openBrowser()
  const store = await findStore(page)
  await fillChannel(store)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await press('BACK')
  await press('MENU')
  await press('Messaging')
  await page.getByText(`Message ${messageCount - 1} `).click()
  await page.getByRole('region', { name: 'Messages' }).waitFor()
  report(`${messageCount} messages, processor ${slowdownFactor} times slower`)
  // The throttle comes after the filling and navigation, so it slows just what is measured.
  await throttleProcessor(page)

  const arrivals: number[] = []
  // The indexes continue after the last filled message, from 5000 to 5014, so each arrival is the
  // newest one.
  for (let index = messageCount; index < messageCount + 15; index++) {
    arrivals.push(await receive(store, index))
  }
  report(
    `a new message is drawn after ${median(arrivals).toFixed(0)} ms, at most ${Math.max(...arrivals).toFixed(0)} ms`,
  )
  report(`a key press changes the page outside of the composer ${await type(page)} times`)

  const session = await page.context().newCDPSession(page)
  for (const direction of ['up', 'down'] as const) {
    const { frames, dropped, gaps } = await swipe(page, session, direction)
    report(
      `swiping ${direction}: ${((100 * dropped) / frames).toFixed(1)} % of ${frames} frames dropped, ${gaps} with a gap`,
    )
  }
  await close()
}

/** Fills the first channel, as if the phone had loaded all of its messages. */
const fillChannel = (store: JSHandle<Store>) =>
  store.evaluate(async ({ dispatch, getState }, count) => {
    // The app may still be loading its channels, and the filling needs a real message and real
    // members to copy from.
    while (getState().messages.chatChannels.length === 0) {
      await new Promise(resolve => setTimeout(resolve, 100))
    }
    const entry = getState().messages.chatChannels[0]
    const now = Date.now()
    const [pattern] = entry.channelMessages
    const authors = entry.channelMembers.map(({ identity }) => identity)
    // The newest message comes first: age 0 has index 4999 and age 4999 has index 0. Each is ten
    // minutes older than the one before it in the array.
    const channelMessages = Array.from({ length: count }, (_, age) => {
      const index = count - 1 - age
      // The author changes after every two messages: indexes 0 and 1 share one, 2 and 3 take the
      // next. The sentence is repeated 0 to 6 times, so that the rows differ in length.
      return pattern.clone({
        index,
        twilioSid: `bench-${index}`,
        authorIdentity: authors[(index >> 1) % authors.length],
        text: `Message ${index} ${'the gate at the north side is closed until noon '.repeat(index % 7)}`,
        sentAt: Temporal.Instant.fromEpochMilliseconds(now - age * 600_000),
      })
    })
    dispatch({ type: 'messaging/CLEAR_CHAT_CHANNELS' } as never)
    const filled = { ...entry, channelMessages, lastConsumedMessageIndex: count - 1 }
    dispatch({ type: 'messaging/UPDATE_CHAT_CHANNELS', chatChannels: [filled] } as never)
  }, messageCount)

/** Measures the time from the news of a message until it is painted. */
const receive = (store: JSHandle<Store>, index: number) =>
  store.evaluate(async ({ dispatch, getState }, newIndex) => {
    const [pattern] = getState().messages.chatChannels[0].channelMessages
    const text = `News ${newIndex}`
    const chatMessage = pattern.clone({ index: newIndex, twilioSid: text, text })
    const paint = () => new Promise(resolve => requestAnimationFrame(resolve))
    // Starting right after a frame callback gives the measurements the same starting point within
    // a frame.
    await paint()
    const start = performance.now()
    dispatch({ type: 'messaging/ADD_MESSAGE', chatMessage, isOwnDevice: false } as never)
    const isDrawn = () => {
      const rows = [...document.querySelectorAll('[role=article]')]
      const row = rows.find(({ textContent }) => textContent.startsWith(text))
      // Being in the document isn't enough. The list must also have scrolled until the row's lower
      // edge is inside the window.
      return row && row.getBoundingClientRect().bottom < innerHeight
    }
    while (!isDrawn()) await paint()
    // The callback that finds the row runs before its frame is painted, so the time is taken in
    // the following one.
    await paint()
    return performance.now() - start
  }, index)

async function type(page: Page) {
  const field = page.getByRole('textbox', { name: 'Write a message' })
  await field.click()
  // The handle keeps `seen` alive in the page. The observer goes on counting while the keys are
  // pressed, and the total is read at the end.
  const changes = await page.evaluateHandle(() => {
    // The composer is found as the grandparent of the focused element, so the field must be
    // clicked first, and a change of its nesting shifts the border of what is counted.
    const composer = document.activeElement!.parentElement!.parentElement!
    const seen = { count: 0 }
    new MutationObserver(records => {
      seen.count += records.filter(({ target }) => !composer.contains(target)).length
    }).observe(document.body, { subtree: true, childList: true, characterData: true })
    return seen
  })
  await field.pressSequentially('Backing in now')
  return changes.evaluate(({ count }) => count)
}

/** Flicks through the messages, and watches each frame in the meantime. */
async function swipe(page: Page, session: CDPSession, direction: 'up' | 'down') {
  const watch = await page.evaluateHandle(() => {
    const list = document.querySelector('[role=region][aria-label=Messages]')!
    const { left, top, bottom, width } = list.getBoundingClientRect()
    const result = { gaps: 0, isOver: false }
    // A large blank, or an element that contains several messages, means that none is shown there.
    const isGap = (y: number) => {
      const found = document.elementFromPoint(left + width / 2, y)
      // An element without text may be just the space between two rows, so it counts as a gap only
      // when it is taller than 20 pixels.
      if (!found?.textContent) return !found || found.clientHeight > 20
      return found.querySelectorAll('[role=article]').length > 1
    }
    const look = () => {
      // The points lie 10 pixels inside the upper and lower edges, where rows come into view. A
      // frame counts once, even if both points are blank.
      if (isGap(top + 10) || isGap(bottom - 10)) result.gaps++
      if (!result.isOver) requestAnimationFrame(look)
    }
    requestAnimationFrame(look)
    return result
  })
  const frames = await traceFrames(session, async () => {
    for (let count = 0; count < swipes; count++) await flick(session, direction)
  })
  const gaps = await watch.evaluate(result => {
    // This also ends the loop of `look`, which would otherwise run on into the next measurement.
    result.isOver = true
    return result.gaps
  })
  return { ...frames, gaps }
}

/** Counts frames. One is dropped if the browser shows nothing new in it, not even scrolling. */
async function traceFrames(session: CDPSession, work: () => Promise<void>) {
  const result = { frames: 0, dropped: 0 }
  const count = ({ value }: { value: object[] }) => {
    for (const { name, args } of value as FrameEvent[]) {
      if (name === 'BeginFrame') result.frames++
      if (name === 'DroppedFrame' && !args.hasPartialUpdate) result.dropped++
    }
  }
  session.on('Tracing.dataCollected', count)
  // The listener is registered before tracing ends, so the event can't be missed. The collected
  // data arrives before it, hence the counts are complete only after `end`.
  const end = new Promise(resolve => session.once('Tracing.tracingComplete', resolve))
  const includedCategories = ['disabled-by-default-devtools.timeline.frame']
  await session.send('Tracing.start', { traceConfig: { includedCategories } })
  await work()
  await session.send('Tracing.end')
  await end
  session.off('Tracing.dataCollected', count)
  return result
}

interface FrameEvent {
  name: string
  args: { hasPartialUpdate?: boolean }
}

/** Flicks like a thumb. The list continues to scroll for a moment. */
async function flick(session: CDPSession, direction: 'up' | 'down') {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', distance?: number) => {
    // For `up` the finger moves down from 200 to 700, which pulls earlier content into view; for
    // `down` it moves from 700 to 200. Without a distance `y` isn't used, since the end of a touch
    // has no points.
    const y = direction === 'up' ? 200 + distance! : 700 - distance!
    const touchPoints = distance === undefined ? [] : [{ x: 180, y }]
    return session.send('Input.dispatchTouchEvent', { type, touchPoints })
  }
  await touch('touchStart', 0)
  // Ten moves of 50 pixels with 8 ms between them make the finger fast enough that the list still
  // has speed when it is released.
  for (let distance = 50; distance <= 500; distance += 50) {
    await touch('touchMove', distance)
    await sleep(8)
  }
  await touch('touchEnd')
  await sleep(300)
}
