/*
 * Checks the inspection's output file on many randomly recorded weeks. For each seed, a week is
 * recorded in a new store, reported and written as a file, which is searched for faults. Then each
 * day's report is compared with the graph that the driver sees. The random choices here come from
 * one generator per seed, so a seed named in a failure can be repeated alone with SEED and
 * WEEKS=1.
 */
import { setLogs } from 'app/actions/dailyLog/storeActions'
import { LogRenderEventTypes } from 'app/models/log/dailyLogConstants'
import { convertDailyLogReportEvents, convertLogDay } from 'app/models/log/dailyLogUtils'
import type { DailyReport } from 'app/models/reports/DailyReport'
import { generateLogRuler } from 'app/models/reports/logRuler'
import { writeOutputFile } from 'app/models/reports/writeOutputFile'
import { createAppStore } from 'app/store'
import type { Services, State } from 'app/types'
import { findOutputFaults } from 'simulation/testing/findOutputFaults'
import { createRandom } from 'simulation/testing/random'
import { forgetValues, recordWeek } from 'simulation/testing/recordWeek'
import { afterEach, expect, test, vi } from 'vitest'
import { generateReports } from '.'

// To test more weeks:
// `WEEKS=10000 SEED=1 npx vitest run app/actions/dotInspection --testTimeout=0`
const { WEEKS = 200, SEED = 1 } = process.env

afterEach(() => vi.useRealTimers())

test('the output file of any week is valid and has the hours that the driver sees', async () => {
  for (let seed = Number(SEED); seed < Number(SEED) + Number(WEEKS); seed++) {
    expect(await findFaultsOfWeek(seed), `seed ${seed}`).toEqual([])
  }
})

async function findFaultsOfWeek(seed: number) {
  const random = createRandom(7919 * seed)
  const store = createAppStore({} as Services)
  const { dispatch, getState } = store
  const endTime = recordWeek(store, random)
  // The last millisecond before the recorded end. Only Date is faked, so real timers still run for
  // the asynchronous work.
  vi.useFakeTimers({ now: endTime.epochMilliseconds - 1, toFake: ['Date'] })
  // Every fourth seed (4, 8, 12 and so on) tests logs that lack some values. Their file may then
  // have faults about missing values, but no others.
  const lacksValues = seed % 4 === 0
  if (lacksValues) dispatch(setLogs(getState().dailyLogs.all.map(log => forgetValues(log, random))))

  const { dailyReports } = await dispatch(
    generateReports({
      today: getState().dailyLogs.today!.date,
      // With fewer days, the file starts with the status that is left over from an earlier day.
      numberOfDays: random.pick([7, 3]),
      comment: random.pick(['', 'us5555', 'a,b']),
      includeMissingDays: random.pick([true, false]),
    }),
  )
  expect(dailyReports.at(-1)!.filename).toMatch(/^.{7}\d{8}-\d{9}$/)
  const faults = findOutputFaults(writeOutputFile(dailyReports, true))
  const known = lacksValues ? faults.filter(fault => !fault.endsWith(' is missing')) : faults
  return [...known, ...dailyReports.flatMap(report => compareHours(report, getState().dailyLogs))]
}

function compareHours(report: DailyReport, dailyLogs: State['dailyLogs']) {
  const { date, header } = report
  const day = convertLogDay(date, dailyLogs)
  // Both sides go through the same ruler with the same date and time zone, so differing labels
  // come from the events and not from the drawing.
  const [driver, officer] = [day, convertDailyLogReportEvents(report)].map(
    ({ startTime, dutyStatusEvents, ...graph }) =>
      generateLogRuler({
        ...graph,
        date,
        timezone: header.carrierTimezone!,
        startTimeOfDay: startTime,
        logEntries: dutyStatusEvents,
        renderEventType: LogRenderEventTypes.Driver,
      }).rightLabels.join(' '),
  )
  return driver === officer ? [] : [`on ${date} the officer reads ${officer} instead of ${driver}`]
}
