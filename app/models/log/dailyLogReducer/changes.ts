import type { DailyLog } from '../DailyLog'
import type { DailyLogEvent } from '../DailyLogEvents'

/** A driver's logs, oldest first. */
export type DailyLogs = readonly DailyLog[]
export type LogChanges = Parameters<DailyLog['clone']>[0]

/** Returns the log with the changes, marked as changed by the event. */
export function changeLog(log: DailyLog, event: DailyLogEvent, changes: LogChanges = {}): DailyLog {
  const { changeRequestId } = event
  const known = log.changeRequestRemoteIds
  const isNew = changeRequestId !== null && !known.includes(changeRequestId)
  return log.clone({
    ...changes,
    sourceSequenceNo: event.sequenceNo!,
    updatedAt: event.createdAt,
    changeRequestRemoteIds: isNew ? [...known, changeRequestId] : known,
  })
}

export function replaceLog(logs: DailyLogs, index: number, log: DailyLog): DailyLogs {
  return logs.map((other, i) => (i === index ? log : other))
}

/** Adds the items that the list lacks. If there are none, it returns the same list. */
export function addMissing<T extends { instanceId: string | null }>(
  list: readonly T[],
  items: readonly T[],
): readonly T[] {
  const missing: T[] = []
  for (const item of items) {
    const isThere = [...list, ...missing].some(other => other.instanceId === item.instanceId)
    if (!isThere) missing.push(item)
  }
  return missing.length > 0 ? [...list, ...missing] : list
}
