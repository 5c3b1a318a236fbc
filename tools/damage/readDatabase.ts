import { readFileSync } from 'node:fs'
import { SqliteDatabase } from 'app/core/database'
import { DailyLog, DailyLogEvents } from 'app/models/ModelRegistry'
import { findModels, type StoredType } from 'app/services/localStorage/queries'
import type { UploadedLog } from 'simulation/backend/tables'
import { databasePath } from 'simulation/testing/damage'

interface Readable {
  logs: UploadedLog[]
  /** The driver's changes that the backend doesn't have yet, as far as the phone knows. */
  changes: { date: string; note: string }[]
}

/** Reads a phone's database record by record. Returns null if a part of the schema is lost. */
export async function readDatabase(folder: string): Promise<Readable | null> {
  const database = await SqliteDatabase.openCopy(readFileSync(databasePath(folder)))
  try {
    if (!(await hasSchema(database))) return null
    const logs = await readAll(database, DailyLog)
    const events = await readAll(
      database,
      DailyLogEvents.AddEldEvent,
      "type = 'ADD_ELD_EVENT' AND isSent IS NULL",
    )
    return {
      logs: logs.map(log => log.toBackend() as unknown as UploadedLog),
      changes: events.flatMap(({ date, payload: { annotation } }) =>
        annotation ? { date, note: annotation } : [],
      ),
    }
  } finally {
    await database.close()
  }
}

async function hasSchema(database: SqliteDatabase) {
  try {
    // Otherwise, SQLite refuses to open a file that was cut off.
    await database.executeSql('PRAGMA writable_schema=1')
    const { rows } = await database.executeSql('SELECT sql FROM sqlite_master')
    return rows.length > 0
  } catch {
    return false
  }
}

async function readAll<T>(database: SqliteDatabase, Type: StoredType<T>, condition = 'true') {
  const records: T[] = []
  // The last ID of a damaged table is unknown, but an empty page hides fewer rows than that.
  for (let id = 1, lastId = 0; id < lastId + 5000; id++) {
    const query = findModels(Type).filter('id = @id', [id]).filter(condition)
    const found = await database.transaction(query).catch(() => ({ result: [] }))
    if (found.result.length > 0) lastId = id
    records.push(...found.result)
  }
  return records
}
