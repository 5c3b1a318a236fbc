import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { SqliteDatabase } from 'app/core/database'

// Things that can happen to a phone's storage while the app isn't running. Each function takes the
// folder in which the phone keeps its data.

/** Leaves secrets that can't be read or replaced. */
export function damageSecrets(folder: string, ...keys: string[]) {
  for (const key of keys) {
    const path = join(folder, 'secrets', key)
    rmSync(path, { force: true })
    mkdirSync(join(path, 'damaged'), { recursive: true })
  }
}

export const databasePath = (folder: string) => join(folder, 'databases', 'appdata.db')

/** Changes the stored rows without any checks. */
export async function changeRows(folder: string, ...statements: string[]) {
  const database = await SqliteDatabase.open(databasePath(folder))
  try {
    for (const statement of statements) await database.executeSql(statement)
  } finally {
    // Otherwise, no phone could open the database again.
    await database.close()
  }
}

/** Erases the page of the database on which the table starts. */
export async function damageTable(folder: string, table: string) {
  const path = databasePath(folder)
  const database = await SqliteDatabase.open(path)
  const sql = 'SELECT rootpage FROM sqlite_master WHERE name = @table'
  const { rootpage } = (await database.executeSql<{ rootpage: number }>(sql, [table])).one()
  await database.close()
  writeFileSync(path, readFileSync(path).fill(0, 4096 * (rootpage - 1), 4096 * rootpage))
}
