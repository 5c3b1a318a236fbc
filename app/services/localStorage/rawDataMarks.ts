import type { StorageOperation } from 'app/core/database'
import { getAppState, setAppState } from './appState'
import { getLastRawDataId } from './rawData'

type MarkKey = `rawDataSync:${number}` | `unfinishedHandOver:${number}`

const findKeys =
  "SELECT key FROM appState WHERE key GLOB 'rawDataSync:*' OR key GLOB 'unfinishedHandOver:*'"

/**
 * Lowers marks that are higher than the last record's ID. After the latest records are lost, new
 * ones get the same IDs again. Those must not count as uploaded, or as older than the records that
 * a module is transferring.
 */
export const lowerRawDataMarks: StorageOperation<void> = async tx => {
  const lastId = await tx.dispatch(getLastRawDataId())
  const lower = (mark: number) => Math.min(mark, lastId)
  const { rows } = await tx.executeSql<{ key: MarkKey }>(findKeys)
  for (const { key } of rows) {
    const marks = await tx.dispatch(getAppState(key))
    if (marks === null) continue
    const lowered =
      typeof marks === 'number'
        ? lower(marks)
        : Object.fromEntries(Object.entries(marks).map(([id, mark]) => [id, lower(mark)]))
    await tx.dispatch(setAppState(key, lowered))
  }
}
