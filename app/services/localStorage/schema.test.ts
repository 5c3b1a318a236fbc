/*
 * Runs the real migrations on databases that are first opened at an older version. A typical test
 * calls `openAt`, adds rows or changes tables with plain SQL, and then lets `migrate` reopen the
 * same path at a later version. The results are compared either as rows or through `layout`, which
 * describes the tables, indexes and references of a database.
 */
import { LocalStore, Schema, type SqliteArguments } from 'app/core/database'
import { expect, onTestFinished, test } from 'vitest'
import { schema } from './schema'

const { latestVersion } = schema

/**
 * The schema gets the full list of migrations but a lower target version, so the database stops
 * there. The random default path keeps the databases of different tests apart, and `migrate`
 * passes the old path to continue with the same data.
 */
async function openAt(version: number, path = `${crypto.randomUUID()}.db`) {
  const store = new LocalStore(path, new Schema(version, schema.migrations))
  await store.initialize()
  // A store that went through `migrate` is already closed by now, so an error from closing it
  // again is ignored.
  onTestFinished(() => store.close().catch(() => {}))
  return store
}

/** Closes the database and opens it again at a later version. */
async function migrate(store: LocalStore, version: number) {
  await store.close()
  return openAt(version, store.path)
}

const query = async (store: LocalStore, sql: string, args?: SqliteArguments) =>
  (await store.dispatch(tx => tx.executeSql(sql, args))).all()

/**
 * Rows are sorted by name and the position of a column is left out. Two databases therefore count
 * as equal even if their columns were added in a different order.
 */
const layout = async (store: LocalStore) => ({
  columns: await query(
    store,
    `SELECT t.name AS tableName, c.name, c.type, c."notnull", c.dflt_value, c.pk
    FROM sqlite_master t, pragma_table_info(t.name) c WHERE t.type = 'table' ORDER BY 1, 2`,
  ),
  indexes: await query(store, "SELECT name FROM sqlite_master WHERE type = 'index' ORDER BY 1"),
  references: await query(
    store,
    `SELECT t.name AS tableName, k."from", k."table", k."to", k.on_delete
    FROM sqlite_master t, pragma_foreign_key_list(t.name) k ORDER BY 1, 2`,
  ),
})

// From version 44, the only way to 53 is through 45 and 51.
test('a new database and one of version 44 end up with the same tables', async () => {
  const fresh = await openAt(latestVersion)
  const migrated = await migrate(await openAt(44), latestVersion)
  const tables = await query(fresh, "SELECT name FROM sqlite_master WHERE type = 'table'")

  // This is the complete list, so a migration that adds a table has to extend it.
  expect(tables.map(({ name }) => name).sort()).toEqual([
    'appState',
    'carrier',
    'changeRequest',
    'chatMessage',
    'dailyLog',
    'dailyLogEvent',
    'device',
    'document',
    'documentScheme',
    'dvir',
    'rawData',
    'report',
    'schema',
    'tripWorkflow',
    'tripWorkflowEvent',
    'tripWorkflowUserLink',
    'user',
    'vehicle',
  ])
  expect(await layout(migrated)).toEqual(await layout(fresh))
})

test('a column that already exists does not stop a migration', async () => {
  const store = await openAt(54)
  // The name is in capitals on purpose. SQLite ignores case in column names, so adding `dtc` would
  // fail if the migration looked for an exact match.
  await query(store, 'ALTER TABLE rawData ADD COLUMN DTC TEXT')
  const migrated = await migrate(store, 55)
  // Selecting the columns is the check itself, because the query fails if one is missing.
  await query(migrated, 'SELECT fuelLevel1, dtc, mil FROM rawData')
})

// In the first case, the table has nothing but an ID when the step from 27 to 28 wants to create
// it. The layout still ends up the same, because the step from 31 to 32 drops the table and
// creates it anew. In the second case, that step finds no table to drop.
test.each([
  { state: 'already exists', version: 27, sql: 'CREATE TABLE dvir (id INTEGER PRIMARY KEY)' },
  { state: 'is missing', version: 31, sql: 'DROP TABLE dvir' },
])('a table that $state does not stop a migration', async ({ version, sql }) => {
  const store = await openAt(version)
  await query(store, sql)
  const migrated = await migrate(store, latestVersion)
  expect(await layout(migrated)).toEqual(await layout(await openAt(latestVersion)))
})

test('only the current driver gets a first date to sync', async () => {
  const store = await openAt(29)
  await query(store, 'INSERT INTO user (id) VALUES (1), (2)')
  // This entry makes user 2 the current one. User 1 has a log too, but keeps null.
  await query(store, "INSERT INTO appState VALUES ('currentUser', '2')")
  await query(
    store,
    `INSERT INTO dailyLog (userId, date)
    VALUES (1, '2019-05-21'), (2, '2019-05-20'), (2, '2019-05-19')`,
  )
  const migrated = await migrate(store, 30)
  expect(await query(migrated, 'SELECT id, minDailyLogSyncDate AS date FROM user')).toEqual([
    { id: 1, date: null },
    { id: 2, date: '2019-05-07' },
  ])
})

test('profile fields that were never sent are marked for upload', async () => {
  const store = await openAt(30)
  // User 1 gains the two fields that are 0 or an empty list, but not the one that is 1. User 2 has
  // no version and stays unchanged, and so does user 3, whose fields all have values. For user 4,
  // NULL counts like 0, and `savedDevices` is not listed twice.
  await query(
    store,
    `INSERT INTO user
      (id, version, dirtyFields, savedDevices, exUs30MinuteBreak, exUs24HourCycleReset)
    VALUES (1, 3, '["email"]', '[]', 0, 1), (2, NULL, '[]', '[]', 0, 0), (3, 1, NULL, '[7]', 1, 1),
      (4, 1, '["savedDevices"]', NULL, NULL, 0)`,
  )
  const migrated = await migrate(store, 31)
  expect(await query(migrated, 'SELECT dirtyFields FROM user')).toEqual([
    { dirtyFields: '["email","exUs30MinuteBreak","savedDevices"]' },
    { dirtyFields: '[]' },
    { dirtyFields: null },
    { dirtyFields: '["savedDevices","exUs30MinuteBreak","exUs24HourCycleReset"]' },
  ])
})

test('stored records get the values that later releases expect', async () => {
  const store = await openAt(33)
  await query(store, 'INSERT INTO carrier (id) VALUES (1)')
  await query(store, 'INSERT INTO user (id, carrierId) VALUES (1, 1)')
  await query(store, "INSERT INTO dailyLog (userId, date) VALUES (1, '2020-01-01')")
  await query(
    store,
    "INSERT INTO changeRequest (userId, status) VALUES (1, 'PENDING'), (1, 'ACCEPTED')",
  )
  const migrated = await migrate(store, latestVersion)
  // The join has no condition, but each table holds one row, so the result is a single row.
  const sql = `SELECT changeRequestRemoteIds, locks, featureFlags, hosRulesMode, splitBerthEnabled
    FROM dailyLog, carrier, user`
  expect(await query(migrated, sql)).toEqual([
    {
      changeRequestRemoteIds: '[]',
      locks: '[]',
      featureFlags: '[]',
      hosRulesMode: 'FMCSA',
      splitBerthEnabled: 0,
    },
  ])
  expect(await query(migrated, 'SELECT status FROM changeRequest ORDER BY id')).toEqual([
    { status: 'LOCALLY_OPENED' },
    { status: 'ACCEPTED' },
  ])
})

test("a phone with incomplete logs from an earlier release waits for the backend's logs", async () => {
  const store = await openAt(62)
  await query(store, 'INSERT INTO user (id) VALUES (1), (2)')
  // User 2 has one log for each way of storing an incomplete one: the text 'unknown' as the time
  // of the update, and missing events. Together they lead to one key, and user 1 with a complete
  // log gets none.
  await query(
    store,
    `INSERT INTO dailyLog (userId, date, updatedAt, eldEvents) VALUES
      (1, '2024-03-04', '2024-03-04T12:00:00Z', '[]'), (2, '2024-03-05', 'unknown', '[]'),
      (2, '2024-03-06', NULL, NULL)`,
  )
  const migrated = await migrate(store, latestVersion)
  const sql = "SELECT key FROM appState WHERE key LIKE 'awaitedLogs:%'"
  expect(await query(migrated, sql)).toEqual([{ key: 'awaitedLogs:2' }])
})
