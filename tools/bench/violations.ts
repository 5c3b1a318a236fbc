/*
 * Measures finding and recording violations in 16 days of logs. The logs are prepared once, and
 * each round makes new objects from their backend form. In a round `update` runs three times, a
 * minute apart in log time: on the new logs, after one more driving event, and with nothing added.
 * Medians are reported, the later two also relative to the first.
 */
import { toInstant } from 'app/core/time/instant'
import { dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { findViolations, recordViolations } from 'app/models/log/violations'
import { DailyLog, DailyLogEvents, ELDEvents, User } from 'app/models/ModelRegistry'
import { type Change, federalDriver, makeLogs } from 'simulation/testing/hosLogs'

const MINUTE = 60_000
const carrier = { timezone: 'America/Chicago', startTime: '00:00:00' }
const driver = new User(federalDriver)

// 16 days of driving with short stops, which is too much work for one cycle.
const stops = Array.from(
  { length: 39 },
  (_, i) => (['driving', 'on', 'driving', 'off'] as const)[i % 4],
)
const days = Array.from(
  { length: 16 },
  (_, day) => Date.parse('2024-03-01T12:00Z') + day * 1440 * MINUTE,
)
/**
 * Each day has 40 changes, 18 minutes apart, and the sleeper berth begins after 39 * 18 = 702
 * minutes. 20 driving and 10 on-duty stretches make 9 hours of work a day, or 72 in eight days.
 */
const changes = days.flatMap(start =>
  [...stops, 'sleeper' as const].map((status, i): Change => [start + i * 18 * MINUTE, status]),
)
const end = changes[changes.length - 1][0]

/** Measures finding and recording violations right after a start, and after each of two events. */
export async function bench(report: (line: string) => void) {
  // The violations are recorded before the rounds, so the timed updates start from logs that
  // already contain them.
  const recorded = update(makeLogs(changes, end), end)
  const data = recorded.map(log => log.toBackend())
  const times: number[][] = [[], [], []]
  for (let round = 0; round < 9; round++) {
    let logs: readonly DailyLog[] = data.map(DailyLog.fromBackend)
    for (const [index, results] of times.entries()) {
      const time = end + index * MINUTE
      // Stays outside the timed part, which covers only `update`.
      if (index === 1) logs = addDriving(logs, time)
      const start = performance.now()
      logs = update(logs, time)
      results.push(performance.now() - start)
    }
  }
  // Index 4 is the middle of the 9 sorted rounds and has to change with their number.
  const [first, changed, unchanged] = times.map(results => results.toSorted((a, b) => a - b)[4])
  const count = recorded.flatMap(log => log.violations).length
  const compare = (ms: number) => `${ms.toFixed(2)} ms (ratio ${(ms / first).toFixed(2)})`
  report(
    `${count} violations: ${first.toFixed(2)} ms, after one more event ${compare(changed)}, unchanged ${compare(unchanged)}`,
  )
}

/**
 * Applies the recorded events one by one, each to the logs that the previous one produced. Without
 * events, the given logs come back as they are.
 */
function update(logs: readonly DailyLog[], time: number) {
  const { findings } = findViolations(logs, carrier, driver, toInstant(time))
  return recordViolations(logs, carrier, driver, findings).reduce<readonly DailyLog[]>(apply, logs)
}

/**
 * The duty status takes the next ELD number, while `apply` numbers the event around it from a
 * separate count.
 */
function addDriving(logs: readonly DailyLog[], time: number) {
  const payload = new ELDEvents.DutyStatusChange({
    eventCode: 3,
    sequenceNo: DailyLog.getMaxEldSequenceNo(logs) + 1,
    eventDateTime: toInstant(time),
  })
  const { date } = logs[logs.length - 1]
  return apply(logs, new DailyLogEvents.AddEldEvent({ date, payload }))
}

/**
 * Numbers each event one above the highest in the given logs, so events applied in a row get
 * rising numbers.
 */
const apply = (logs: readonly DailyLog[], event: DailyLogEvents.DailyLogEvent) =>
  dailyLogReducer(logs, event.clone({ sequenceNo: DailyLog.getMaxSequenceNo(logs) + 1 }))
