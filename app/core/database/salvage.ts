import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { sqlite } from 'app/platform/sqlite'
import type { SqliteArguments } from './Connection'
import { isOutOfSpace } from './failures'
import type { LocalStore } from './LocalStore'

const logger = getLogger('app.core.database.salvage')

/**
 * Replaces a value that couldn't be read. This is the substitute character, which can't be typed.
 */
export const unreadable = '\x1a'
const unreadableInSql = 'char(26)'

/**
 * Fills the tables of a new database with everything that can still be read from a damaged, closed
 * one. Keeps whatever is left of a damaged row, even if it's only the unique columns.
 */
export async function salvage(db: LocalStore, damagedName: string) {
  await db.executeSql('PRAGMA foreign_keys=0')
  // Otherwise, SQLite rejects the whole file if it was cut off or its list of tables is damaged.
  await db.executeSql('PRAGMA writable_schema=1')
  try {
    await db.executeSql('ATTACH @path AS damaged', [sqlite.locate(damagedName)])
  } catch (error) {
    logger.error(`nothing can be read of the damaged database, error=${describeError(error)}`)
    return
  }
  const tables = await db.executeSql<{ name: string }>(
    "SELECT name FROM main.sqlite_master WHERE type = 'table' AND name <> 'schema'",
  )
  for (const { name } of tables) await copyTable(db, name)
  await db.executeSql('DETACH damaged')
  for (const { name } of tables) await reserveParents(db, name)
}

async function copyTable(db: LocalStore, table: string) {
  // Migrations may have inserted rows.
  await db.executeSql(`DELETE FROM main.${table}`)
  const columns = await readNames(
    db,
    `SELECT name FROM pragma_table_info(@table, 'main')
    WHERE name IN (SELECT name FROM pragma_table_info(@table, 'damaged'))`,
    table,
  )
  const copy = (rows: string, args: SqliteArguments, readable = columns) => {
    const values = columns.map(name => (readable.includes(name) ? name : unreadableInSql))
    const target = `main.${table} (${columns.join(', ')})`
    const source = `SELECT ${values.join(', ')} FROM damaged.${table} ${rows}`
    return succeeds(db, `INSERT OR IGNORE INTO ${target} ${source}`, args)
  }
  const copyRange = async (first: number, last: number) => {
    if (first > last || (await copy('WHERE rowid BETWEEN @first AND @last', [first, last]))) return
    if (first === last) return copyPart(first)
    const middle = Math.floor((first + last) / 2)
    await copyRange(first, middle)
    await copyRange(middle + 1, last)
  }
  const copyPart = async (id: number) => {
    const canRead = (column: string) =>
      succeeds(db, `SELECT ${column} FROM damaged.${table} WHERE rowid = @id`, [id])
    if (!(await canRead('rowid'))) return
    const readable: string[] = []
    for (const name of columns) if (await canRead(name)) readable.push(name)
    await copy('WHERE rowid = @id', [id], readable)
  }
  if (!(await copy('WHERE rowid > @id', [0]))) {
    logger.error(`table=${table} is damaged`)
    await copyRange(1, await findLastRow(db, table))
  }

  // If the file was cut off, rows can be missing without an error. Unique indexes may still have
  // them.
  const indexes = `SELECT name FROM pragma_index_list(@table, 'damaged') WHERE "unique"`
  for (const index of await readNames(db, indexes, table)) {
    const indexed = `SELECT name FROM pragma_index_info(@index, 'damaged')`
    await copy(`INDEXED BY ${index}`, [], ['id', ...(await readNames(db, indexed, index))])
  }
}

/**
 * Adds rows for missing IDs that other rows refer to. Otherwise, the next new row would get such an
 * ID, and everything that belongs to it.
 */
async function reserveParents(db: LocalStore, table: string) {
  const references = await db.executeSql<{ column: string; parent: string }>(
    'SELECT "from" AS column, "table" AS parent FROM pragma_foreign_key_list(@table)',
    [table],
  )
  for (const { column, parent } of references) {
    const columns = await readNames(db, 'SELECT name FROM pragma_table_info(@parent)', parent)
    const values = columns.map(name => (name === 'id' ? column : unreadableInSql))
    await db.executeSql(`INSERT OR IGNORE INTO ${parent} (${columns.join(', ')})
      SELECT DISTINCT ${values.join(', ')} FROM ${table} WHERE typeof(${column}) = 'integer'`)
  }
}

/** Returns the ID of the last row, or a higher one. */
async function findLastRow(db: LocalStore, table: string) {
  try {
    // Because of the sum, SQLite reads an index, if there is one, instead of the table.
    const sql = `SELECT max(rowid + 0) AS last FROM damaged.${table}`
    return (await db.executeSql<{ last: number | null }>(sql)).one().last ?? 0
  } catch {
    const sql = `SELECT rowid FROM damaged.${table} WHERE rowid < @end ORDER BY rowid DESC LIMIT 1`
    let end = 2 ** 32
    while (end > 1 && !(await succeeds(db, sql, [end]))) end /= 2
    return 2 * end
  }
}

async function readNames(db: LocalStore, sql: string, name: string) {
  const result = await db.executeSql<{ name: string }>(sql, [name])
  return result.rows.map(row => row.name)
}

/**
 * Returns false if the statement fails. Damage can cause any error, but a full disk isn't damage.
 */
async function succeeds(db: LocalStore, sql: string, args: SqliteArguments) {
  try {
    await db.executeSql(sql, args)
    return true
  } catch (error) {
    if (isOutOfSpace(error)) throw error
    return false
  }
}
