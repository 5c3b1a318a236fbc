/*
 * Runs the same inserts and reads through LocalStore and through bare prepared statements, each
 * side with its own database file in a temporary folder. The comparisons depend on their order:
 * the inserts of the first two fill the tables that the later reads use. Each reports the best
 * time of both sides and their ratio.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { LocalStore, SchemaBuilder } from 'app/core/database'
import { sqlite } from 'app/platform/sqlite'
import { time } from './measure'

const rounds = 4
const inserts = 1000
const rows = 10_000

const pragmas = [
  'PRAGMA locking_mode=EXCLUSIVE',
  'PRAGMA journal_mode=WAL',
  'PRAGMA synchronous=2',
  'PRAGMA wal_autocheckpoint=100',
]
const createTable = 'CREATE TABLE event (id INTEGER PRIMARY KEY, userId INTEGER, payload TEXT)'
const insert = 'INSERT INTO event (userId, payload) VALUES (@userId, @payload)'
const insertByHand = 'INSERT INTO event (userId, payload) VALUES (?, ?)'
const select = 'SELECT * FROM event WHERE id <= @last'
const selectByHand = 'SELECT * FROM event WHERE id <= ?'
const payload = 'x'.repeat(250)

/** Compares the local store with the same statements in plain SQLite. */
export async function bench(report: (line: string) => void) {
  const folder = mkdtempSync(join(tmpdir(), 'database-bench-'))
  const store = await openStore(join(folder, 'store.db'))
  const hand = await openByHand(join(folder, 'hand.db'))

  async function compare(name: string, byStore: () => Promise<unknown>, byHand: typeof byStore) {
    let [handMs, storeMs] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY]
    // The two sides alternate, so a slow phase of the machine is likely to touch both, and the
    // minimum discards rounds that were disturbed.
    for (let i = 0; i < rounds; i++) {
      handMs = Math.min(handMs, await time(byHand))
      storeMs = Math.min(storeMs, await time(byStore))
    }
    report(
      `${name}: store ${storeMs.toFixed(1)} ms, by hand ${handMs.toFixed(1)} ms, ratio ${(storeMs / handMs).toFixed(2)}`,
    )
  }

  await compare(
    `${inserts} inserts in one transaction`,
    () => store.dispatch(tx => repeat(inserts, () => tx.executeSql(insert, [1, payload]))),
    () => hand.transaction(() => repeat(inserts, () => hand.insert.run([1, payload]))),
  )
  // Here each insert pays for its own commit, while the comparison above spreads one commit over
  // 1000 inserts.
  await compare(
    `${inserts} inserts, a transaction each`,
    () => repeat(inserts, () => store.dispatch(tx => tx.executeSql(insert, [1, payload]))),
    () => repeat(inserts, () => hand.transaction(() => hand.insert.run([1, payload]))),
  )
  await compare(
    `${inserts} reads of one row`,
    () => repeat(inserts, () => store.dispatch(tx => tx.executeSql(select, [1]))),
    () => repeat(inserts, () => hand.select.all([1])),
  )
  // Two comparisons inserted 4 times 1000 rows each, which makes 8000, so 2000 are missing. A
  // change of the rounds or inserts must keep this from going below zero, or the last read finds
  // more rows than its name says.
  const missing = rows - 2 * rounds * inserts
  await store.dispatch(tx => repeat(missing, () => tx.executeSql(insert, [1, payload])))
  await hand.transaction(() => repeat(missing, () => hand.insert.run([1, payload])))
  await compare(
    `read of ${rows} rows`,
    () => store.dispatch(tx => tx.executeSql(select, [rows])),
    () => hand.select.all([rows]),
  )

  await store.close()
  await hand.close()
  rmSync(folder, { recursive: true })
}

async function openStore(path: string) {
  const schema = new SchemaBuilder()
    .addMigration(0, 1, db =>
      db.dispatch(async tx => {
        // The migration itself records the version that it leads to.
        await tx.executeSql('CREATE TABLE schema (version INTEGER)')
        await tx.executeSql('INSERT INTO schema VALUES (1)')
        await tx.executeSql(createTable)
      }),
    )
    .toSchema()
  const store = new LocalStore(path, schema)
  await store.initialize()
  return store
}

async function openByHand(path: string) {
  const connection = await sqlite.open(path)
  // The settings come before the table, so they already apply when it is created.
  for (const sql of [...pragmas, createTable]) {
    const statement = await connection.prepare(sql)
    await statement.all([])
    await statement.finalize()
  }
  const statements = await Promise.all(
    ['BEGIN', 'COMMIT', insertByHand, selectByHand].map(sql => connection.prepare(sql)),
  )
  // The names must follow the order of the array above.
  const [begin, commit, insert, select] = statements
  return {
    insert,
    select,
    async transaction(work: () => Promise<unknown>) {
      // SQLite doesn't nest BEGIN, so `work` must not start another transaction on this
      // connection.
      await begin.all([])
      await work()
      await commit.all([])
    },
    async close() {
      for (const statement of statements) await statement.finalize()
      await connection.close()
    },
  }
}

async function repeat(times: number, work: () => Promise<unknown>) {
  // Each round is awaited before the next, so the statements don't overlap.
  for (let i = 0; i < times; i++) await work()
}
