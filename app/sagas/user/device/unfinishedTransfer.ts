import type { StorageOperation } from 'app/core/database'
import type { Device, RawData } from 'app/models/ModelRegistry'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { getLastRawDataId, getRawDataRecordsSinceId } from 'app/services/localStorage/rawData'
import type { AsyncAction } from 'app/types'

const readAtOnce = 100

/**
 * Notes that a transfer has started, because the module deletes its records as soon as they are
 * stored on the phone. If the app ended before it had recorded the events of the previous transfer,
 * returns the records of that transfer.
 */
export const startRecordTransfer =
  ({ id }: Device): AsyncAction<RawData[]> =>
  async ({ db }) => {
    const key = `unfinishedHandOver:${id!}` as const
    let lastId = await db.dispatch(async tx => {
      const unfinished = await tx.dispatch(getAppState(key))
      if (unfinished === null)
        await tx.dispatch(setAppState(key, await tx.dispatch(getLastRawDataId())))
      return unfinished
    })
    const records: RawData[] = []
    while (lastId !== null) {
      const next: RawData[] = await db.dispatch(getRawDataRecordsSinceId(id!, lastId, readAtOnce))
      records.push(...next)
      lastId = next.at(-1)?.id ?? null
    }
    return records
  }

/** Marks the transfer as finished. Returns false if it already was. */
export const endRecordTransfer =
  ({ id }: Device): StorageOperation<boolean> =>
  async tx => {
    const key = `unfinishedHandOver:${id!}` as const
    const isUnfinished = (await tx.dispatch(getAppState(key))) !== null
    if (isUnfinished) await tx.dispatch(setAppState(key, null))
    return isUnfinished
  }
