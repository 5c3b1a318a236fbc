/*
 * Times the hours-of-service code directly in this process. One set of made-up changes is turned
 * into backend data once, and each time zone then builds its own logs from it and is timed twice.
 * Building the logs and the extra event stays outside the timed calls.
 */
import { toInstant } from 'app/core/time/instant'
import type { LogDay } from 'app/models/log/LogDate'
import { findViolations } from 'app/models/log/violations'
import { DailyLog, ELDEvents, HOS, HOSSnapshot, User } from 'app/models/ModelRegistry'
import { type Change, federalDriver, makeLogs } from 'simulation/testing/hosLogs'

const driver = new User(federalDriver)
const logCount = 16
const changesPerLog = 40

// All of these have Chicago's time, but results that are cached for one can't be used for the next.
const zones = [
  'US/Central',
  'America/Winnipeg',
  'America/Menominee',
  'America/Matamoros',
  'America/Rainy_River',
  'America/Rankin_Inlet',
  'America/Resolute',
  'America/Indiana/Knox',
  'America/Indiana/Tell_City',
  'America/North_Dakota/Beulah',
  'America/North_Dakota/Center',
]

/** Measures computing hours and violations right after a start, and after one more event. */
export async function bench(report: (line: string) => void) {
  const changes = makeChanges()
  const [end] = changes[changes.length - 1]
  const logs = makeLogs(changes, end).map(log => log.toBackend())
  const times = zones.map(timezone => {
    const carrier = { timezone, startTime: '00:00:00' }
    const loaded = logs.map(data => {
      const log = DailyLog.fromBackend(data)
      return log.clone({ carrier: log.carrier.clone(carrier) })
    })
    // The position has to be that of the last log, because the second measurement swaps the log
    // that `slice(0, -1)` drops for the changed one.
    const today = loaded[logCount - 1]
    const event = new ELDEvents.DutyStatusChange({
      eventCode: 3,
      sequenceNo: changes.length + 1,
      eventDateTime: toInstant(end + 60_000),
    })
    const changed = today.clone({ eldEvents: [...today.eldEvents, event] })
    // The order matters: the first call is the first to compute with these logs, while the second
    // gets the same objects for the earlier days and a new one only for today.
    return [
      measure(() => compute(loaded, carrier, end + 60_000)),
      measure(() => compute([...loaded.slice(0, -1), changed], carrier, end + 120_000)),
    ]
  })
  // Each minimum is taken on its own, so the two may come from different zones.
  const [atStart, afterEvent] = [0, 1].map(index => Math.min(...times.map(time => time[index])))
  report(
    `${logCount} logs of ${changesPerLog} changes: ${atStart.toFixed(2)} ms, after one more event ${afterEvent.toFixed(2)} ms`,
  )
}

function compute(logs: readonly DailyLog[], carrier: LogDay, time: number) {
  const now = toInstant(time)
  const snapshot = HOSSnapshot.fromDailyLog(logs[logs.length - 1], now)
  return [HOS.fromSnapshot(snapshot, now), findViolations(logs, carrier, driver, now)]
}

/** Returns days of driving with short stops, each followed by a night in the sleeper berth. */
function makeChanges(): Change[] {
  const start = Date.parse('2024-03-01T12:00Z')
  return Array.from({ length: logCount * changesPerLog }, (_, index) => {
    // For example, index 41 is day 1, step 1: 15 minutes after the second day's start, on duty.
    const [day, step] = [Math.floor(index / changesPerLog), index % changesPerLog]
    const time = start + day * 86_400_000 + step * 15 * 60_000
    if (step === changesPerLog - 1) return [time, 'sleeper']
    return [time, (['driving', 'on', 'driving', 'off'] as const)[step % 4]]
  })
}

function measure(work: () => unknown) {
  const start = performance.now()
  work()
  return performance.now() - start
}
