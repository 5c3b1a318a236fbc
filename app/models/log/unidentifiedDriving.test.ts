/*
 * Checks the total unidentified driving time and the most within 24 hours, in minutes.
 */
import { makeLogs, readChanges } from 'simulation/testing/hosLogs'
import { expect, test } from 'vitest'
import { measureUnidentifiedDriving } from './unidentifiedDriving'

// In the third row, the window from the first drive holds its 10 minutes plus 10 of the second
// drive, which is cut at 10:00. The second drive's own window holds 30, so 30 is the maximum.
test.each([
  [['2024-01-15 10:00 driving, 10:20 on, 20:00 driving, 20:15 on'], 35, 35],
  [['2024-01-15 10:00 driving, 10:20 on', '2024-01-17 10:00 driving, 10:20 on'], 40, 20],
  [['2024-01-15 10:00 driving, 10:10 on', '2024-01-16 09:50 driving, 10:20 on'], 40, 30],
  [['2024-01-15 10:00 driving, 11:00 driving, 11:05 on, 12:00 driving'], 5, 5],
])(
  'unidentified driving is measured in total and within 24 hours for %s',
  (days, total, mostInDay) => {
    const changes = readChanges(...days)
    const logs = makeLogs(changes, changes.at(-1)![0]).map(log =>
      log.clone({ eldEvents: log.eldEvents.map(event => event.clone({ isUnidentified: true })) }),
    )
    const { totalMs, mostInDayMs } = measureUnidentifiedDriving(logs)
    expect([totalMs / 60_000, mostInDayMs / 60_000]).toEqual([total, mostInDay])
  },
)
