import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { LocalStore } from './LocalStore'

type Store = Pick<LocalStore, 'dispatch'>

const logger = getLogger('app.core.database.store')

/**
 * The full check of a longer table would block all other operations for seconds on a cheap phone.
 */
const maxRowsAtOnce = 50_000
const sliceRows = 5000

/**
 * Checks the whole database, and logs any damage. The app continues, because the data that is still
 * readable is worth more. Call this when little is going on. Other operations can run after each
 * table, and in between on long tables.
 */
export async function checkIntegrity(store: Store) {
  const tables = await store.dispatch(tx =>
    tx.executeSql<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'"),
  )
  const longTables: string[] = []
  for (const { name } of tables) {
    await reportDamage(name, async () => {
      const isLong = (await findLastRow(store, name)) > maxRowsAtOnce
      if (isLong) longTables.push(name)
      else await checkTable(store, name)
    })
  }
  for (const name of longTables) await reportDamage(name, () => readThrough(store, name))
}

async function reportDamage(table: string, check: () => Promise<void>) {
  try {
    await check()
  } catch (error) {
    logger.error(`table=${table} is damaged: error=${describeError(error)}`)
  }
}

async function findLastRow(store: Store, table: string) {
  const sql = `SELECT max(rowid) AS last FROM ${table}`
  const result = await store.dispatch(tx => tx.executeSql<{ last: number | null }>(sql))
  return result.one().last ?? 0
}

async function checkTable(store: Store, table: string) {
  const sql = `PRAGMA integrity_check(${table})`
  const result = await store.dispatch(tx => tx.executeSql<{ integrity_check: string }>(sql))
  const findings = result.rows.map(row => row.integrity_check)
  if (findings[0] !== 'ok') throw new Error(findings.join('; '))
}

/**
 * Reads a table row by row, because SQLite notices a damaged page when it reads it. Skips indexes.
 */
async function readThrough(store: Store, table: string) {
  const columns = await store.dispatch(tx =>
    tx.executeSql<{ name: string }>(`SELECT name FROM pragma_table_info('${table}')`),
  )
  // To read the last column of a row, SQLite has to go through the whole row.
  const column = columns.rows.at(-1)!.name
  const sql = `SELECT max(id) AS last, count(value) FROM (
    SELECT rowid AS id, ${column} AS value FROM ${table}
    WHERE rowid > @id ORDER BY rowid LIMIT ${sliceRows}
  )`
  let id: number | null = 0
  while (id !== null) {
    const slice = await store.dispatch(tx => tx.executeSql<{ last: number | null }>(sql, [id]))
    const { last } = slice.one()
    if (last !== null && last <= id) throw new Error('rows out of order')
    id = last
  }
}
