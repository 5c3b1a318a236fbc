/*
 * Times how long today's log takes to open on a slowed processor, then drags a long table and a
 * strip of days by touch and reports the frames that were missed. Beforehand, it requests a change
 * that assigns 28 hours of driving to an earlier day. Openings are timed inside the page, while
 * the drags are made by the browser and judged by the times of its frames.
 */
import type { Page } from 'playwright-core'
import { demoDriver } from 'simulation/backend/seed'
import { logCount } from './dailyLog'
import { median, slowdownFactor, throttleProcessor } from './measure'
import { openBrowser } from './openBrowser'

const rounds = 9

/** Measures how long today's log takes to open, and whether a log follows the finger. */
export async function bench(report: (line: string) => void) {
  const { backend, page, close } = await openBrowser()
  const press = (name: string) => page.getByRole('button', { name }).last().click()
  // The driving ends two days later. If that were today, it might end in the future.
  const { date } = backend.db.logBooks.all()[0].logs.at(-4)!
  const driving = (event_time: string, event_code: number) => ({
    event_type: 1,
    event_code,
    event_time,
    event_origin: 1,
  })
  // From 22:00, 28 hours last until 02:00 two days later, so the driving covers 2 hours, a full
  // day and 2 more hours.
  const start = Date.parse(`${date}T22:00:00-06:00`)
  await backend.office.requestChange({
    driver_email: demoDriver.email,
    date,
    type: 'ASSIGN_ELD_EVENTS',
    payload: {
      vehicle: {},
      eld_events: [
        driving(new Date(start).toISOString(), 3),
        driving(new Date(start + 28 * 3_600_000).toISOString(), 4),
      ],
    },
  })
  await press('BACK')
  // This stays in force to the end, so the drags are measured on the slowed processor, too.
  await throttleProcessor(page)
  const times: number[] = []
  for (let round = 0; round < rounds; round++) {
    times.push(await openToday(page))
    await press('BACK')
  }
  const conditions = `${logCount} full logs, processor ${slowdownFactor} times slower`
  report(
    `from the tap to today's log with ${conditions}: ${median(times).toFixed(0)} ms, at most ${Math.max(...times).toFixed(0)} ms`,
  )

  await press('MENU')
  await press('Log History')
  await press('REFRESH')
  await press('Pending Issue')
  const table = page.getByRole('button', { name: / hr \d+ min/ }).nth(3)
  report(`frames dropped while a long table is dragged: ${await drag(page, table, 'y')}`)
  await press('Assign Driving Records')
  const strip = page.getByRole('img', { name: /^Graph/ }).last()
  report(`frames dropped while a strip of days is dragged: ${await drag(page, strip, 'x')}`)
  await close()
}

const openToday = (page: Page) =>
  page.evaluate(async () => {
    const findGraph = () => document.querySelector('[aria-label^=Graph]')
    const button = document.querySelector<HTMLElement>('[aria-label$="daily log"]')!
    const start = performance.now()
    button.click()
    while (!findGraph()) await new Promise(requestAnimationFrame)
    // The browser has drawn it by the frame after next.
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  })

/** Drags back and forth with a finger. Returns the share of late frames. */
async function drag(page: Page, target: ReturnType<Page['locator']>, axis: 'x' | 'y') {
  const box = (await target.boundingBox())!
  const session = await page.context().newCDPSession(page)
  // A tall target is touched no lower than 700: with its top at 300 and a height of 2000, its
  // middle would be at 1300.
  const point = { x: 200, y: Math.min(box.y + box.height / 2, 700) }
  await page.evaluate(() => {
    const times: number[] = []
    const count = (now: number) => {
      times.push(now)
      requestAnimationFrame(count)
    }
    requestAnimationFrame(count)
    // Each drag gets a new list, so the second doesn't count the frames of the first.
    Object.assign(window, { frameTimes: times })
  })
  // The distances add up to 0, so the finger moves as far back as forth.
  for (const distance of [-900, 900, -900, 900]) {
    await session.send('Input.synthesizeScrollGesture', {
      ...point,
      [axis === 'x' ? 'xDistance' : 'yDistance']: distance,
      speed: 1200,
      gestureSourceType: 'touch',
    })
  }
  const { frames, dropped } = await page.evaluate(() => {
    const times = (window as unknown as { frameTimes: number[] }).frameTimes
    // At 60 frames a second, frames are 16.7 ms apart. A gap of 50 ms is about 3 of these, so 2
    // frames were missed. A very short gap gives -1, which the sum below counts as 0.
    const missed = times.slice(1).map((time, i) => Math.round((time - times[i]) / 16.7) - 1)
    return {
      frames: times.length,
      dropped: missed.reduce((sum, count) => sum + Math.max(0, count), 0),
    }
  })
  // The share is of all frames that were due: 180 drawn and 20 dropped give 10.0 % of 200.
  return `${((100 * dropped) / (frames + dropped)).toFixed(1)} % of ${frames + dropped}`
}
