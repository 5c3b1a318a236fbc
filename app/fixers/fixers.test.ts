/*
 * Tests the repairs that run at the start of the app. The first test rewrites the stored `lastRun`
 * and counts how many repairs the task logs. The second adds events that no log can take and
 * checks that trimming removes exactly those.
 */
import { updateDailyLogs } from 'app/actions/dailyLog'
import { SystemInfo } from 'app/core/SystemInfo'
import { DailyLogEvents } from 'app/models/ModelRegistry'
import { type AppState, getAppState, setAppState } from 'app/services/localStorage/appState'
import { saveDailyLog, saveDailyLogEvent } from 'app/services/localStorage/dailyLogs'
import { schema } from 'app/services/localStorage/schema'
import { startApplication } from 'simulation/testing/application'
import { openLogBook } from 'simulation/testing/logBook'
import { expect, test } from 'vitest'
import { appFixersTask } from './appFixersTask'
import { trimUnappliableDailyLogEvents } from './trimUnappliableDailyLogEvents'

test('a repair runs once, when an upgrade passes its database version', async () => {
  const { services, hasStarted, lines } = startApplication()
  const { db, runSaga } = services
  await hasStarted()
  const thisRun = await db.dispatch(getAppState('lastRun'))
  // Pretends that the last run had these values, and returns the number of repairs that ran. The
  // other values stay those of this run, and null stands for a first start. The task must leave
  // `lastRun` as it was before the change.
  const runAfter = async (lastRun: Partial<AppState['lastRun']> | null) => {
    lines.length = 0
    await db.dispatch(setAppState('lastRun', lastRun && { ...thisRun!, ...lastRun }))
    await runSaga(appFixersTask).done
    expect(await db.dispatch(getAppState('lastRun'))).toEqual(thisRun)
    return lines.filter(line => line.includes('running fixer=')).length
  }
  expect(thisRun).toEqual({
    bundleId: SystemInfo.appBundleId,
    buildNumber: Number(SystemInfo.appBuildNumber),
    schemaVersion: schema.latestVersion,
  })
  expect(await runAfter(null)).toBe(0)
  expect(await runAfter({})).toBe(0)
  // A lower build number counts as an upgrade, but the schema version is still the latest, which
  // is past the repair's 26, so nothing is chosen.
  expect(await runAfter({ buildNumber: 0 })).toBe(0)
  expect(await runAfter({ schemaVersion: 27 })).toBe(0)
  // The repair's version is 26, and 26 <= 26 still includes it, whereas 27 in the case above does
  // not.
  expect(await runAfter({ schemaVersion: 26 })).toBe(1)
})

test.each([false, true])(
  'events that do not fit the logs are deleted (logs stored: %s)',
  async isStored => {
    const { db, dispatch, getEvents, getLogs, getState } = await openLogBook()
    await dispatch(updateDailyLogs(updater => updater.createDailyLog('2024-03-04')))
    const fitting = await getEvents()
    // With saved logs, the replay starts after their highest sequence number. Without them, the
    // events have to rebuild the logs.
    if (isStored) for (const log of getLogs()) await db.dispatch(saveDailyLog(log))

    // Events that fit must survive a run.
    await trimUnappliableDailyLogEvents({ db })
    expect(await getEvents()).toHaveLength(fitting.length)

    const { ReleaseLock } = DailyLogEvents
    // No log was created for 2020-01-01, so the first event can't be applied. The second checks
    // that everything after a failure goes too.
    for (const offset of [1, 2]) {
      const event = new ReleaseLock({
        userId: getState().user!.id,
        date: '2020-01-01',
        sequenceNo: fitting.length + offset,
        payload: new ReleaseLock.Payload(),
      })
      await db.dispatch(saveDailyLogEvent(event))
    }
    await trimUnappliableDailyLogEvents({ db })
    expect((await getEvents()).map(event => event.id)).toEqual(fitting.map(event => event.id))
  },
)
