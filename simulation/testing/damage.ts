import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { SqliteDatabase } from 'app/core/database'

// What can happen to a phone's storage while the application isn't running. Each function takes the
// folder where the phone keeps its data.

/** Leaves secrets that can be neither read nor replaced. */
export function damageSecrets(folder: string, ...keys: string[]) {
  for (const key of keys) {
    const path = join(folder, 'secrets', key)
    rmSync(path, { force: true })
    mkdirSync(join(path, 'damaged'), { recursive: true })
  }
}

export const databasePath = (folder: string) => join(folder, 'databases', 'appdata.db')

/** Changes the stored rows past all checks. */
export async function changeRows(folder: string, ...statements: string[]) {
  const database = await SqliteDatabase.open(databasePath(folder))
  try {
    for (const statement of statements) await database.executeSql(statement)
  } finally {
    // Else no phone could open it any more.
    await database.close()
  }
}

/** Empties the page of the database where the table begins. */
export async function damageTable(folder: string, table: string) {
  const path = databasePath(folder)
  const database = await SqliteDatabase.open(path)
  const sql = 'SELECT rootpage FROM sqlite_master WHERE name = @table'
  const { rootpage } = (await database.executeSql<{ rootpage: number }>(sql, [table])).one()
  await database.close()
  writeFileSync(path, readFileSync(path).fill(0, 4096 * (rootpage - 1), 4096 * rootpage))
}
