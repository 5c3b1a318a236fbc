/*
 * Adapts `expo-sqlite` to the app's own connection type. A database opened by name and one built
 * from a file's contents both go through `connect`, so they behave alike afterwards.
 */
import { deserializeDatabaseAsync, openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite'
import type { Sqlite, SqliteConnection, SqliteRow } from './types'

export const expoSqlite = {
  open: async name => connect(await openDatabaseAsync(name)),
  openCopy: async contents => connect(await deserializeDatabaseAsync(contents)),
} satisfies Pick<Sqlite, 'open' | 'openCopy'>

function connect(database: SQLiteDatabase): SqliteConnection {
  return {
    async prepare(sql) {
      const statement = await database.prepareAsync(sql)
      return {
        run: values => statement.executeAsync(values),
        // Executing only returns a result object. The rows are fetched from it in a second step.
        all: async values => (await statement.executeAsync<SqliteRow>(values)).getAllAsync(),
        finalize: () => statement.finalizeAsync(),
      }
    },
    isInTransaction: () => database.isInTransactionAsync(),
    close: () => database.closeAsync(),
  }
}
