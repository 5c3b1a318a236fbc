import { LocalStore } from 'app/core/database'
import { createDataFolder } from 'simulation/testing/application'
import { damageIndex } from 'simulation/testing/damage'
import { openTestDatabase } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import { AppDatabase } from './AppDatabase'
import { getAppState, setAppState } from './appState'
import { schema } from './schema'

test('values are kept by key until they are removed', async () => {
  const db = await openTestDatabase()
  expect(await db.dispatch(getAppState('rawDataSync:1'))).toBeNull()

  await db.dispatch(setAppState('rawDataSync:1', { 7: 100 }))
  await db.dispatch(setAppState('rawDataSync:1', { 7: 120 }))
  await db.dispatch(setAppState('dailyLogsSync:1', 0))
  expect(await db.dispatch(getAppState('rawDataSync:1'))).toEqual({ 7: 120 })
  expect(await db.dispatch(getAppState('dailyLogsSync:1'))).toBe(0)

  await db.dispatch(setAppState('rawDataSync:1', null))
  expect(await db.dispatch(getAppState('rawDataSync:1'))).toBeNull()
})

test('a value that another one has replaced counts as lost', async () => {
  const db = await openTestDatabase()
  await db.dispatch(setAppState('currentUser', 1))
  await db.dispatch(tx => tx.executeSql("UPDATE appState SET value = '{}'"))
  expect(await db.dispatch(getAppState('currentUser'))).toBeNull()
})

test.each([
  ['logs out', null],
  ['is followed by another one', 2],
])('a driver who %s while the index is wrong is not logged in again', async (_, next) => {
  const folder = createDataFolder()
  process.env.APP_DATA_FOLDER = folder
  const run = async (db: LocalStore, ...drivers: (number | null)[]) => {
    await db.initialize()
    const found = await db.dispatch(getAppState('currentUser'))
    for (const driver of drivers) await db.dispatch(setAppState('currentUser', driver))
    await db.close()
    return found
  }
  const start = () => new AppDatabase('appdata.db')
  await run(start(), 1)
  await damageIndex(folder, 'currentUser')
  // As if the bit had turned after the start.
  await run(new LocalStore('appdata.db', schema), next)
  expect(await run(start(), null)).toBe(next)
  expect(await run(start())).toBeNull()
})
