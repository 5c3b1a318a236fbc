import type { StorageOperation } from 'app/core/database'
import type { ActionWith } from 'app/core/store'
import type { StoredType } from 'app/services/localStorage/queries'
import { getModel, type StoredRecord } from 'app/services/localStorage/records'
import type { AsyncAction, State } from 'app/types'

/** Where a kind of record is kept: all of them in a table, and some in the store, too. */
interface RecordPlaces<T> {
  save(record: T): StorageOperation<T>
  /** Returns the store's copy of the record, or null if there is none. */
  findCopy(state: State, record: T): T | null
  setCopy(record: T): ActionWith<unknown>
}

type Changes<T extends StoredRecord> = Parameters<T['clone']>[0]

/**
 * Creates the action that changes records of a kind, first in the database, then in the store. Each
 * change is calculated within its transaction, from the latest version, so that simultaneous
 * changes add up. The store's copy only gets the changes, because values that only the store has,
 * such as the truck's readings, may be newer.
 */
export const createRecordChanger =
  <T extends StoredRecord>({ save, findCopy, setCopy }: RecordPlaces<T>) =>
  (record: T, getChanges: (latest: T) => Changes<T>): AsyncAction<T> =>
  ({ db, dispatch, getState }) => {
    let changes: Changes<T> = {}
    return db.dispatch(
      async tx => {
        const latest = findCopy(getState(), record) ?? (await tx.dispatch(findStored(record)))
        changes = getChanges(latest)
        return tx.dispatch(save(latest.clone(changes)))
      },
      {
        onSuccess: async ({ id }) => {
          const copy = findCopy(getState(), record)
          if (copy) dispatch(setCopy(copy.clone({ ...changes, id })))
        },
      },
    )
  }

/** Returns the record itself if it isn't stored yet. */
function findStored<T extends StoredRecord>(record: T): StorageOperation<T> {
  const { id } = record
  if (id === null) return async () => record
  const Type = record.constructor as unknown as StoredType<T>
  return async tx => (await tx.dispatch(getModel(Type, id))) ?? record
}
