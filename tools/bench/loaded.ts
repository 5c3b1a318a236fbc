import { measureDay } from './loaded/measureDay'
import { messageCount, openLoadedPhone, pastDays, wayNorth } from './loaded/openLoadedPhone'
import { timeTaps } from './loaded/timeTaps'
import { watchStretches } from './loaded/watchStretches'
import { median, slowDown, slowdown } from './measure'
import { waitForHours } from './page'

const rounds = 3
/** Until everything is loaded and drawn, and then some way behind the truck. */
const watchedMs = 30_000
/** Of the slowest. */
const shown = 8
const hours = 10

const ms = (time: number) => `${time.toFixed(0)} ms`

/** A driver's day with everything at once. */
export async function bench(report: (line: string) => void) {
  const phone = await openLoadedPhone()
  const { page, folder, drive } = phone
  report(
    `${pastDays} days of logs, ${messageCount} messages, a trip and the truck's module, processor ${slowdown} times slower`,
  )
  await phone.receiveMessages(page)
  await slowDown(page)
  const taps = await timeTaps(page, rounds)
  const answers = taps.map(({ answered }) => answered)
  report(`a tap is answered after ${ms(median(answers))}, at most ${ms(Math.max(...answers))}`)
  report(
    `what it asks for is there after ${ms(median(taps.map(({ done }) => done)))}, the slowest:`,
  )
  const names = [...new Set(taps.map(({ name }) => name))]
  const slowest = names
    .map(name => ({
      name,
      time: median(taps.filter(tap => tap.name === name).map(({ done }) => done)),
    }))
    .sort((a, b) => b.time - a.time)
  for (const { name, time } of slowest.slice(0, shown)) report(`  ${ms(time)}: ${name}`)

  drive(...wayNorth)
  const loads: number[] = []
  for (let round = 0; round < rounds; round++) loads.push(await waitForHours(page, phone.url))
  report(`page to usable hours: ${ms(median(loads))}, at most ${ms(Math.max(...loads))}`)

  const takeStretches = await watchStretches(page, folder)
  await page.waitForTimeout(watchedMs)
  const stretches = await takeStretches()
  report(`then in ${watchedMs / 1000} s ${stretches.length} stretches over 50 ms, the longest:`)
  for (const stretch of stretches.slice(0, shown))
    report(`  ${ms(stretch.ms)}, of which ${ms(stretch.workMs)} at work: ${stretch.cause}`)
  await page.close()

  const [early, late] = (await measureDay(phone, hours)).map(size => size.toFixed(1))
  report(`heap an hour into the day: ${early} MB, after ${hours} hours ${late} MB`)
  await phone.close()
}
