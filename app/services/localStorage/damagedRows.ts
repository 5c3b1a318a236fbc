import { type StorageOperation, unreadable } from 'app/core/database'
import type { Row } from 'app/models/RecordBase'
import { findModels, type StoredType } from './queries'

type Field = StoredType<unknown>['fields'][string]

/** Returns the IDs of the rows that can't be read. */
export function findDamaged(Type: StoredType<unknown>): StorageOperation<number[]> {
  return async tx => (await tx.dispatch(findModels(Type).withDamaged())).damagedIds
}

/**
 * Reads what is left of a damaged row. A damaged field gets the given value or its default, and a
 * damaged list keeps its readable items. Returns null if the rest isn't a valid record.
 */
export function readPart<T>(
  Type: StoredType<T>,
  id: number,
  defaults: Row = {},
): StorageOperation<T | null> {
  return async tx => {
    const sql = `SELECT * FROM ${Type.tableName} WHERE id = @id`
    const row = (await tx.executeSql(sql, [id])).one()
    const values: Record<string, unknown> = { ...defaults }
    for (const field of Object.values(Type.fields)) {
      const value = findReadable(field, row[field.columnName])
      if (value !== null) values[field.columnName] = value
    }
    try {
      return Type.fromRow(values)
    } catch {
      return null
    }
  }
}

function findReadable(field: Field, value: unknown) {
  if (value == null || value === unreadable) return null
  if (isReadable(field, value)) return value
  if (!field.list) return null
  const items = parse(value)
  if (!Array.isArray(items)) return null
  return JSON.stringify(items.filter(item => isReadable(field, JSON.stringify([item]))))
}

function isReadable({ fromColumn }: Field, value: unknown) {
  try {
    fromColumn?.(value as never)
    return true
  } catch {
    return false
  }
}

function parse(value: unknown): unknown {
  try {
    return JSON.parse(value as string)
  } catch {
    return null
  }
}
