/*
 * Simulates ten hours of driving and reports the time per record and the growth of the heap.
 */
import { configureCategories } from 'app/core/logging'
import { startInTruck } from 'simulation/testing/startInTruck'
import { measureHeap, time } from './measure'

const hours = 10

/** Measures a long day with one record per second. */
export async function bench(report: (line: string) => void) {
  // The drive lasts 11 hours from 08:00, so the truck is still moving when the measurement ends at
  // 18:30.
  const legs = [{ minutes: 60 * (hours + 1), speed: 88 }]
  const { end, logging, advanceTimeTo } = await startInTruck('08:00', legs)
  configureCategories({ root: { level: 'DEBUG', handlers: [logging.handlers.file] } })
  await advanceTimeTo('08:30')
  const heapBefore = measureHeap()
  // Ten hours at one record per second make 36,000 records.
  const recordMs = (await time(() => advanceTimeTo(`${8 + hours}:30`))) / (3600 * hours)
  const growth = measureHeap() - heapBefore
  await end()
  report(`each streamed record, with its log lines: ${recordMs.toFixed(2)} ms`)
  report(`the heap grows by ${growth.toFixed(1)} MB in ${hours} hours of driving`)
}
