import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

/** The folders that write, evaluate or draw the log. */
const folders = [
  'actions/changeRequests',
  'actions/dailyLog',
  'actions/dotInspection',
  'actions/eld',
  'actions/reviewLog',
  'actions/violations',
  'models/hos',
  'models/log',
  'models/reports',
  'sagas/user/device',
  'sagas/user/eld',
  'ui/log',
  'ui/screens/dashboard',
  'ui/screens/logHistory',
  'ui/screens/shared',
]

/** The files in these folders that use the phone's clock instead of the log's. */
const phoneTimes = [
  // When a person signed, made an entry, or requested a report.
  'actions/changeRequests/openRequest.ts',
  'actions/changeRequests/unidentifiedDriving.ts',
  'actions/eld/certifyDailyLog.ts',
  'models/log/DailyLogEvents.ts',
  'models/reports/buildReport/buildDailyReport.ts',
  // The current date.
  'actions/dailyLog/days.ts',
  'actions/dailyLog/header.ts',
  'models/log/LogDate.ts',
  'models/log/dailyLogUtils/dailyLogPeriod.ts',
  // Limits that go by the phone's clock as well as by the log's.
  'models/log/dailyLogUtils/entriesAhead.ts',
  'models/log/eventEdits/dayRules.ts',
  'models/log/recordingTime.ts',
  // The log's clock itself.
  'models/log/logClock.ts',
  // Timers, and the age of observations.
  'actions/dailyLog/DailyLogUpdater.ts',
  'sagas/user/device/ptRawData.ts',
  'sagas/user/device/ptUpdateChecker.ts',
  'sagas/user/eld/LastFix.ts',
  'sagas/user/eld/fuseLocation.ts',
  'sagas/user/eld/gpsLoss.ts',
  'sagas/user/eld/handleStopped.ts',
  'sagas/user/eld/link.ts',
  'sagas/user/eld/malfunction.ts',
  'sagas/user/eld/phoneLocation.ts',
  'sagas/user/eld/readRecordContext.ts',
  'ui/screens/dashboard/useStatusChoice.ts',
  // Times of arrival, and how long a form was open.
  'ui/screens/dashboard/navigation/StartDrivingPopup.tsx',
  'ui/screens/dashboard/navigation/TaskBar.tsx',
  'ui/screens/shared/pagedForm/index.tsx',
]

test('code that records the current time in the log uses `getLogNow`', () => {
  const files = folders.flatMap(folder =>
    readdirSync(`app/${folder}`, { recursive: true, encoding: 'utf8' })
      .filter(file => /(?<!\.test)\.tsx?$/.test(file))
      .map(file => `${folder}/${file}`),
  )
  const found = files.filter(file =>
    /\bTemporal\.Now\b|\bDate\.now\b|new Date\(\)/.test(readFileSync(`app/${file}`, 'utf8')),
  )
  expect(found.sort()).toEqual(phoneTimes.toSorted())
})
