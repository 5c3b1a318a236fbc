/*
 * Checks that a value is kept under its own key: writing again replaces it, null removes it, and
 * damaged text reads as null.
 */
import { openTestDatabase } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import { getAppState, setAppState } from './appState'

test('values are kept by key until they are removed', async () => {
  const db = await openTestDatabase()
  expect(await db.dispatch(getAppState('rawDataSync:1'))).toBeNull()

  await db.dispatch(setAppState('rawDataSync:1', { 7: 100 }))
  await db.dispatch(setAppState('rawDataSync:1', { 7: 120 }))
  // Zero must be stored like other numbers, since only null removes a key.
  await db.dispatch(setAppState('dailyLogsSync:1', 0))
  expect(await db.dispatch(getAppState('rawDataSync:1'))).toEqual({ 7: 120 })
  expect(await db.dispatch(getAppState('dailyLogsSync:1'))).toBe(0)

  await db.dispatch(setAppState('rawDataSync:1', null))
  expect(await db.dispatch(getAppState('rawDataSync:1'))).toBeNull()
})

test("a value that can't be decoded counts as lost", async () => {
  const db = await openTestDatabase()
  await db.dispatch(setAppState('currentUser', 1))
  // A lone brace isn't valid JSON, so parsing throws, and the read must return null instead of
  // rejecting.
  await db.dispatch(tx => tx.executeSql("UPDATE appState SET value = '{'"))
  expect(await db.dispatch(getAppState('currentUser'))).toBeNull()
})
