/*
 * Takes one loaded phone through several measurements in a fixed order: taps beside bare React,
 * page loads, blocked stretches and heap size. Messages arrive before the processor is slowed, and
 * the truck only sets off once the taps are timed. The first page is closed before `measureDay`
 * opens its own in the same context.
 */
import { measureDay } from './loaded/measureDay'
import { messageCount, openLoadedPhone, pastDays, routeNorth } from './loaded/openLoadedPhone'
import { timeFloor } from './loaded/timeFloor'
import { type Tap, timeTaps } from './loaded/timeTaps'
import { watchStretches } from './loaded/watchStretches'
import { median, slowdownFactor, throttleProcessor } from './measure'
import { waitForHours } from './page'

/**
 * The first round is kept apart, so 6 rounds give medians of 5 times.
 */
const rounds = 6
const loads = 3
/** Long enough to load and draw everything, and then to follow the truck for a while. */
const watchedMs = 30_000
/** How many of the slowest stretches are listed. */
const shown = 8
const hours = 10

/** Milliseconds after the tap. */
const aims = { answered: 100, done: 300 }

const ms = (time: number) => `${time.toFixed(0)} ms`

/** Measures a driver's day with everything at once. */
export async function bench(report: (line: string) => void) {
  const phone = await openLoadedPhone()
  const { page, folder, drive } = phone
  report(
    `${pastDays} days of logs, ${messageCount} messages, a trip and the truck's module, processor ${slowdownFactor} times slower`,
  )
  await phone.receiveMessages(page)
  await throttleProcessor(page)
  const { taps, screens } = await timeTaps(page, rounds)
  const floors = await timeFloor(page, screens, rounds)
  report(`taps, to be answered within ${ms(aims.answered)} and done within ${ms(aims.done)}:`)
  for (const tap of taps) report(`  ${describeTap(tap, floors.get(tap.awaited))}`)

  drive(...routeNorth)
  const waits: number[] = []
  for (let load = 0; load < loads; load++) waits.push(await waitForHours(page, phone.url))
  report(`page to usable hours: ${ms(median(waits))}, at most ${ms(Math.max(...waits))}`)

  // Recording starts right after the last load, so work that is still going on then is included.
  const takeStretches = await watchStretches(page, folder)
  await page.waitForTimeout(watchedMs)
  const stretches = await takeStretches()
  report(`then in ${watchedMs / 1000} s ${stretches.length} stretches over 50 ms, the longest:`)
  for (const stretch of stretches.slice(0, shown))
    report(`  ${ms(stretch.ms)}, of which ${ms(stretch.workMs)} at work: ${stretch.cause}`)
  await page.close()

  // The page's clock is moved on in steps of 10 s, so 10 hours are 3600 steps and no real waiting.
  const [early, late] = (await measureDay(phone, hours)).map(size => size.toFixed(1))
  report(`heap an hour into the day: ${early} MB, after ${hours} hours ${late} MB`)
  await phone.close()
}

/** `floor` is how long React alone takes to draw the same. */
function describeTap({ pressed, awaited, isScreen, first, later }: Tap, floor?: number) {
  // The exact time is compared, not the rounded one: 100.4 ms is shown as 100 ms and still too
  // long.
  const tell = (name: keyof typeof aims) =>
    `${ms(later[name])}${later[name] > aims[name] ? ' (TOO LONG)' : ''}`
  // Some steps that draw no whole screen await the same text as one that does, so a floor can
  // exist for them, too.
  const bareReact = isScreen && floor !== undefined ? `; bare React ${ms(floor)}` : ''
  return `${pressed}: answered after ${tell('answered')}, ${awaited} there after ${tell('done')}, at first ${ms(first.done)}${bareReact}`
}
