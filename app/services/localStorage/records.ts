import type { StorageOperation, Transaction } from 'app/core/database'
import { remember } from 'app/core/remember'
import { type AnyRecord, Model, type RecordType } from 'app/models/RecordBase'
import { findModels, type StoredType } from './queries'

export interface StoredRecord extends AnyRecord {
  readonly id: number | null
}

interface SharedRecord extends StoredRecord {
  readonly remoteId: string | null
}

/** Stores a record, in a new row if it has no ID. Returns it as stored. */
export function saveModel<T extends StoredRecord>(record: T): StorageOperation<T> {
  return record.id === null ? insertModel(record) : updateModel(record)
}

/** Stores a record. A new one from the backend replaces the one that `find` returns, if any. */
export function saveInPlace<T extends SharedRecord>(
  record: T,
  find: (remoteId: string) => StorageOperation<StoredRecord | null>,
): StorageOperation<T> {
  const { id, remoteId } = record
  if (id !== null || remoteId === null) return saveModel(record)
  return async tx => {
    const stored = await tx.dispatch(find(remoteId))
    return tx.dispatch(saveModel(record.clone({ id: stored?.id })))
  }
}

/**
 * Returns the record, even if its row no longer exists and nothing was written. With the previous
 * version in `stored`, only writes what has changed, because rows can have long columns.
 */
export function updateModel<T extends StoredRecord>(record: T, stored?: T): StorageOperation<T> {
  return async tx => {
    const type = Model.getType(record)
    const { tableName, fields } = statementParts(type)
    const changed = fields.filter(name => record[name as keyof T] !== stored?.[name as keyof T])
    if (changed.length === 0) return record
    const assignments = changed.map(name => `${type.fields[name].columnName} = ?`).join(', ')
    const sql = `UPDATE ${tableName} SET ${assignments} WHERE id = ?`
    await tx.executeSql(sql, [...valuesOf(record, changed), record.id])
    return record
  }
}

/** Inserts new records, all of one type, and returns how many there were. */
export function insertModels(records: readonly StoredRecord[]): StorageOperation<number> {
  return async tx => {
    for (let start = 0; start < records.length; start += maxRowsAtOnce) {
      await insertRows(tx, records.slice(start, start + maxRowsAtOnce))
    }
    return records.length
  }
}

export function getModel<T>(Type: StoredType<T>, id: number) {
  return findModels(Type).filter('id = @id', [id]).oneOrNone()
}

/** Returns the number of deleted rows. */
export function deleteModel(record: StoredRecord): StorageOperation<number> {
  return async tx => {
    const { tableName } = Model.getType(record)
    const result = await tx.executeSql(`DELETE FROM ${tableName} WHERE id = @id`, [record.id])
    return result.rowsAffected
  }
}

// SQLite accepts up to 32,766 values in one statement.
const maxRowsAtOnce = 100

function insertModel<T extends StoredRecord>(record: T): StorageOperation<T> {
  return async tx => {
    const { insertId } = await insertRows(tx, [record])
    return record.clone({ id: insertId })
  }
}

function insertRows(tx: Transaction, records: readonly StoredRecord[]) {
  const { tableName, fields, columns, row } = statementParts(Model.getType(records[0]))
  const rows = records.map(() => row).join(', ')
  return tx.executeSql(
    `INSERT INTO ${tableName} (${columns}) VALUES ${rows}`,
    records.flatMap(record => valuesOf(record, fields)),
  )
}

const statementParts = remember(({ tableName, list }: RecordType) => {
  const fields = list.filter(field => !field.isTransient && field.name !== 'id')
  const columns = fields.map(field => field.columnName)
  return {
    tableName,
    fields: fields.map(field => field.name),
    columns: columns.join(', '),
    row: `(${columns.map(() => '?').join(', ')})`,
  }
})

function valuesOf(record: StoredRecord, fields: readonly string[]) {
  const type = Model.getType(record)
  return fields.map(name => type.serializeColumn(name, record))
}
