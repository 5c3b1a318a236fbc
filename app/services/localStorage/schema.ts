/*
 * Defines the database schema as a chain of migrations, each leading from one version to a later
 * one. The calls run while the module loads and only register the steps; `run` and `addColumn`
 * create operations that are dispatched when a database is upgraded. A new database starts at 0
 * and goes through the same later steps as an old one, so a change to the tables belongs in a new
 * step at the end.
 */
import { SchemaBuilder, type SqliteArguments, type StorageOperation } from 'app/core/database'
import { SystemInfo } from 'app/core/SystemInfo'
import {
  fillMinDailyLogSyncDate,
  markSentLogEvents,
  markUnsentProfileFields,
} from './dataMigrations'
import {
  chatMessageTable,
  documentTables,
  dvirTable,
  firstDvirTable,
  initialTables,
  tripWorkflowTables,
} from './tables'

/**
 * Has to stand above the first call of `addMigration`, which is hoisted, while this constant is
 * not.
 */
const builder = new SchemaBuilder()

// The row inserted here is needed by every step, because `addMigration` only updates the version
// and would change nothing in an empty table.
addMigration(
  0,
  26,
  run('CREATE TABLE schema (version INTEGER)'),
  run('INSERT INTO schema (version) VALUES (26)'),
  ...initialTables.map(table => run(table)),
)
// New databases pass through here as well, since 26 is where their first step ends. They too start
// with a last run at schema version 26.
addMigration(26, 27, tx => {
  const lastRun = { bundleId: SystemInfo.appBundleId, buildNumber: 0, schemaVersion: 26 }
  return tx.executeSql('INSERT INTO appState (key, value) VALUES (@key, @value)', [
    'lastRun',
    JSON.stringify(lastRun),
  ])
})
addMigration(27, 28, run(firstDvirTable))
addMigration(28, 29, addColumn('dvir', 'vehicleOdometer REAL'))
// The order matters: the column has to exist before it can be filled.
addMigration(29, 30, addColumn('user', 'minDailyLogSyncDate TEXT'), fillMinDailyLogSyncDate)
addMigration(30, 31, markUnsentProfileFields)
// Rows in the old table are discarded, not converted.
addMigration(31, 32, run('DROP TABLE IF EXISTS dvir'), run(dvirTable))
addMigration(32, 33, addColumn('changeRequest', 'createdAt TEXT'))
// The column has no default, so existing rows would hold NULL without the update.
addMigration(
  33,
  34,
  addColumn('dailyLog', 'changeRequestRemoteIds TEXT'),
  run('UPDATE dailyLog SET changeRequestRemoteIds=@emptyArray', ['[]']),
)
// Changes only values, not the tables. The arguments are bound in the order in which the
// parameters appear.
addMigration(
  34,
  35,
  run('UPDATE changeRequest SET status=@locallyOpened WHERE status=@pending', [
    'LOCALLY_OPENED',
    'PENDING',
  ]),
)
addMigration(
  35,
  36,
  addColumn('dailyLog', 'locks TEXT'),
  run('UPDATE dailyLog SET locks=@emptyArray', ['[]']),
)
// SQLite can't add a NOT NULL column to a table with rows unless it has a default.
addMigration(
  36,
  37,
  addColumn('vehicle', 'hasAutoIdlePD BOOLEAN NOT NULL DEFAULT false'),
  addColumn('vehicle', 'quirks TEXT'),
)
addMigration(
  37,
  38,
  addColumn('dailyLog', 'initialDutyStatusEvent TEXT'),
  addColumn('dailyLog', 'initialUseTypeEvent TEXT'),
)
addMigration(
  38,
  39,
  addColumn('carrier', 'featureFlags TEXT'),
  run('UPDATE carrier SET featureFlags=@emptyArray', ['[]']),
)

// Databases may have any of these versions. Two paths lead from 39 to 53, one through 44 and one
// through 50. Both must end with the same tables.
const addBuildNumber = addColumn('dailyLogEvent', 'appBuildNumber INTEGER')
const addLogTimestamps = [
  addColumn('dailyLog', 'createdAt TEXT'),
  addColumn('dailyLog', 'updatedAt TEXT'),
]
const createTripWorkflowTables = tripWorkflowTables.map(statement => run(statement))

// These steps change nothing but the version. Without them, a database at 40, for example, would
// have no way to 53.
addMigration(39, 40)
addMigration(40, 41)
addMigration(41, 42)
addMigration(42, 43)
addMigration(43, 44)
addMigration(44, 45, ...createTripWorkflowTables)
addMigration(45, 51, addBuildNumber)
addMigration(51, 53, ...addLogTimestamps)

// Makes the same three changes as the path above, but creates the trip workflow tables last
// instead of first.
addMigration(39, 50, addBuildNumber)
addMigration(50, 52, ...addLogTimestamps)
addMigration(52, 53, ...createTripWorkflowTables)

addMigration(
  53,
  54,
  addColumn('tripWorkflow', 'isDefault BOOLEAN'),
  run('UPDATE tripWorkflow SET isDefault=0'),
)
// Each column is checked on its own, so a database that already has some of them gets just the
// rest.
addMigration(
  54,
  55,
  addColumn('rawData', 'fuelLevel1 REAL'),
  addColumn('rawData', 'fuelLevel2 REAL'),
  addColumn('rawData', 'dtcType TEXT'),
  addColumn('rawData', 'dtc TEXT'),
  addColumn('rawData', 'mil BOOLEAN'),
)
addMigration(55, 56, addColumn('rawData', 'inMotion BOOLEAN'))
addMigration(
  56,
  57,
  addColumn('dailyLog', 'initialDSHistory TEXT'),
  addColumn('dailyLog', 'violations TEXT'),
  addColumn('user', 'hosRulesMode TEXT'),
  run('UPDATE user SET hosRulesMode=@h', ['FMCSA']),
)
addMigration(57, 58, ...documentTables.map(table => run(table)))
addMigration(58, 59)
addMigration(
  59,
  60,
  addColumn('user', 'splitBerthEnabled BOOL'),
  run('UPDATE user SET splitBerthEnabled=@h', [false]),
)
addMigration(
  60,
  61,
  addColumn('document', 'vehicleId INTEGER'),
  addColumn('document', 'loggerId INTEGER'),
)
addMigration(61, 62, run(chatMessageTable))
// The step from 64 to 65 reads the flags that are set here.
addMigration(
  62,
  63,
  addColumn('dailyLog', 'isIncomplete BOOLEAN'),
  // Earlier releases stored incomplete logs this way, because they didn't have the column.
  run("UPDATE dailyLog SET isIncomplete=1 WHERE updatedAt = 'unknown' OR eldEvents IS NULL"),
)
// The column comes first, because the index depends on it. The index only contains rows where
// `isSent` is NULL, so SQLite can use it only for queries that imply this condition.
addMigration(
  63,
  64,
  addColumn('dailyLogEvent', 'isSent BOOLEAN'),
  markSentLogEvents,
  run(
    'CREATE INDEX IF NOT EXISTS ix_dailyLogEvent_unsent ON dailyLogEvent(userId, sequenceNo) WHERE isSent IS NULL',
  ),
)
// A user with several incomplete logs gets one entry, and an entry that already exists is kept.
addMigration(
  64,
  65,
  // Earlier releases marked incomplete logs in this column. Now the phone waits for the backend's
  // logs.
  run(`INSERT OR IGNORE INTO appState (key, value)
    SELECT DISTINCT 'awaitedLogs:' || userId, '{"sequenceNo":0}' FROM dailyLog WHERE isIncomplete`),
)

export const schema = builder.toSchema()

/** Adds a migration. Its changes and the new version are committed together or not at all. */
function addMigration(source: number, target: number, ...changes: StorageOperation<unknown>[]) {
  builder.addMigration(source, target, store =>
    store.dispatch(async tx => {
      // Runs the changes one after another, as later ones can need the columns or tables of
      // earlier ones.
      for (const change of changes) await tx.dispatch(change)
      await tx.executeSql('UPDATE schema SET version=@version', [target])
    }),
  )
}

/**
 * Nothing is executed until the operation is dispatched, so the same one can be part of two
 * migrations.
 */
function run(sql: string, args?: SqliteArguments): StorageOperation<unknown> {
  return tx => tx.executeSql(sql, args)
}

/** Adds a column, unless it exists. Some databases on phones got it before the migration. */
function addColumn(table: string, column: string): StorageOperation<unknown> {
  // The first word is the name: 'dtc TEXT' gives 'dtc'. Only the name is compared, so an existing
  // column keeps its type and default.
  const [name] = column.split(' ')
  return async tx => {
    const sql = 'SELECT name FROM pragma_table_info(@table) WHERE name = @name COLLATE NOCASE'
    const existing = await tx.executeSql(sql, [table, name])
    if (!existing.first()) await tx.executeSql(`ALTER TABLE ${table} ADD COLUMN ${column}`)
  }
}
