import type { StorageOperation } from 'app/core/database'
import type { StoredType } from './queries'

/**
 * What can still be read of a damaged row: a field that can't has its default. Null when the rest
 * makes no record.
 */
export function readPart<T>(Type: StoredType<T>, id: number): StorageOperation<T | null> {
  return async tx => {
    const row: Record<string, unknown> = {}
    for (const { columnName, fromColumn, isTransient } of Object.values(Type.fields)) {
      if (isTransient) continue
      const sql = `SELECT ${columnName} AS value FROM ${Type.tableName} WHERE id = @id`
      try {
        const value = (await tx.executeSql(sql, [id])).scalar('value') ?? null
        if (value !== null) fromColumn?.(value as never)
        row[columnName] = value
      } catch {
        // Whoever tried to read the whole row has reported it.
      }
    }
    try {
      return Type.fromRow(row)
    } catch {
      return null
    }
  }
}
