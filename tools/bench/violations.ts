import { toInstant } from 'app/core/time/instant'
import { dailyLogReducer } from 'app/models/dailyLogReducer'
import { type Change, federalDriver, makeLogs } from 'app/models/hos/testLogs'
import { DailyLog, DailyLogEvents, ELDEvents, User } from 'app/models/ModelRegistry'
import { findViolations, recordViolations } from 'app/models/violations'

const logCount = 16
const changesPerLog = 40
const carrier = { timezone: 'America/Chicago', startTime: '00:00:00' }
const driver = new User(federalDriver)

/** The violations of the editable days just after a start, after one more event and a moment later. */
export async function bench(report: (line: string) => void) {
  const changes = makeChanges()
  const end = changes[changes.length - 1][0]
  const recorded = update(makeLogs(changes, end), end)
  const data = recorded.map(log => log.toBackend())
  const rounds = Array.from({ length: 9 }, () => {
    const logs = data.map(DailyLog.fromBackend)
    const atStart = measure(() => update(logs, end))
    const changed = addEvent(logs, end + 60_000)
    const afterEvent = measure(() => update(changed, end + 120_000))
    const updated = update(changed, end + 120_000)
    const unchanged = measure(() => update(updated, end + 135_000))
    return [atStart, afterEvent, unchanged]
  })
  const [atStart, afterEvent, unchanged] = [0, 1, 2].map(index => median(rounds.map(r => r[index])))
  report(
    `${recorded.flatMap(log => log.violations).length} violations: ${atStart.toFixed(2)} ms, after one more event ${afterEvent.toFixed(2)} ms (ratio ${(afterEvent / atStart).toFixed(2)}), unchanged ${unchanged.toFixed(2)} ms (ratio ${(unchanged / atStart).toFixed(2)})`,
  )
}

const numbered = (logs: readonly DailyLog[], event: DailyLogEvents.DailyLogEvent) =>
  dailyLogReducer(logs, event.clone({ sequenceNo: DailyLog.getMaxSequenceNo(logs) + 1 }))

function update(logs: readonly DailyLog[], time: number) {
  const { findings } = findViolations(logs, carrier, driver, toInstant(time))
  return recordViolations(logs, carrier, driver, findings).reduce<readonly DailyLog[]>(
    numbered,
    logs,
  )
}

function addEvent(logs: readonly DailyLog[], time: number) {
  const payload = new ELDEvents.DutyStatusChange({
    eventCode: 3,
    sequenceNo: Math.max(...logs.map(log => log.maxEldSequenceNo)) + 1,
    eventDateTime: toInstant(time),
    latitude: 30,
  })
  const { date } = logs[logs.length - 1]
  return numbered(logs, new DailyLogEvents.AddEldEvent({ date, payload }))
}

/** Long days of driving with short stops, and a short night after each. */
function makeChanges(): Change[] {
  const start = Date.parse('2024-03-01T12:00Z')
  return Array.from({ length: logCount * changesPerLog }, (_, index) => {
    const [day, step] = [Math.floor(index / changesPerLog), index % changesPerLog]
    const time = start + day * 86_400_000 + step * 18 * 60_000
    if (step === changesPerLog - 1) return [time, 'sleeper']
    return [time, (['driving', 'on', 'driving', 'off'] as const)[step % 4]]
  })
}

function measure(work: () => unknown) {
  const start = performance.now()
  work()
  return performance.now() - start
}

const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1]
