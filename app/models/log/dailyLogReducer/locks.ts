/*
 * Adds, updates and releases locks, which name header fields and can span several days. Every log
 * in the range lists the lock, so a change has to reach all of them. An event must address the
 * lock's first day, and `findLastIndex` derives the last one from the end time.
 * `updateLockProperties` and `releaseLock` find the active lock, clone it with the change and pass
 * it to `replaceLock`.
 */
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { DailyLog } from '../DailyLog'
import type { AddLock, ReleaseLock, UpdateLockProperties } from '../DailyLogEvents'
import { DailyLogLock } from '../DailyLogParts'
import { LogDate } from '../LogDate'
import { changeLog, type DailyLogs } from './changes'

const logger = getLogger('app.models.dailyLog.reducer')

export function addLock(logs: DailyLogs, event: AddLock, index: number): DailyLogs {
  const { date, payload } = event
  const lock = new DailyLogLock({
    ...payload,
    isActive: true,
    properties: payload.properties ?? undefined,
  })
  const { instanceId, startTime, headerFields } = lock
  for (const name of headerFields) {
    assert(
      DailyLog.serializedHeaderFields.includes(name),
      `cannot lock invalid header field=${name}`,
    )
  }
  // Without a start time there is nothing to compare, so the event's own day is accepted.
  const foundIndex = startTime ? DailyLog.findIndexForTime(logs, startTime) : index
  assert(
    foundIndex === index,
    `lock created for incorrect date=${date} at index=${index}, expected log at index=${foundIndex}`,
  )
  const lastIndex = findLastIndex(logs, lock, index)
  // The whole range is checked before any log changes. With `index` 3 and `lastIndex` 5, the three
  // logs must be for the event's date and the two days after it, without a gap.
  for (let i = index; i <= lastIndex; i++) {
    const expectedDate = LogDate.offset(date, i - index)
    assert(
      logs[i].date === expectedDate,
      `expected daily logs to exist for all dates in lock range, missing date=${expectedDate}`,
    )
    assert(
      !logs[i].findLockByInstanceId(instanceId),
      `lock instance=${instanceId} already exists on log=${logs[i].date}`,
    )
  }
  return logs.map((log, i) =>
    i >= index && i <= lastIndex ? changeLog(log, event, { locks: [...log.locks, lock] }) : log,
  )
}

export function updateLockProperties(
  logs: DailyLogs,
  event: UpdateLockProperties,
  index: number,
): DailyLogs {
  const { instanceId, properties } = event.payload
  const lock = findActiveLock(logs[index], instanceId)
  logger.debug(
    `new lock properties for lock ${instanceId} on ${event.date}: ${JSON.stringify(properties)}`,
  )
  // New properties replace old ones of the same name, and the rest stay: `{a: 1, b: 2}` updated
  // with `{b: 3}` becomes `{a: 1, b: 3}`.
  const newLock = lock.clone({ properties: { ...lock.properties, ...properties } })
  const result = replaceLock(logs, event, index, newLock)
  for (const [i, log] of result.entries()) {
    // `replaceLock` returns logs outside the range as the same objects, so this comparison skips
    // them.
    if (log === logs[i]) continue
    logger.debug(`Current locks on ${log.date}: ${JSON.stringify(logs[i].locks)}`)
    logger.debug(`Updated locks on ${log.date}: ${JSON.stringify(log.locks)}`)
  }
  return result
}

export function releaseLock(logs: DailyLogs, event: ReleaseLock, index: number): DailyLogs {
  const lock = findActiveLock(logs[index], event.payload.instanceId)
  // The lock stays in the logs as inactive. After that it can't be updated or released again,
  // because `findActiveLock` rejects it.
  return replaceLock(logs, event, index, lock.clone({ isActive: false }))
}

function findActiveLock(log: DailyLog, instanceId: string | null) {
  const lock = log.findLockByInstanceId(instanceId)
  assert(
    lock?.isActive,
    `cannot find active lock with instanceId=${instanceId} on date=${log.date}`,
  )
  return lock
}

/** Replaces the lock in every log that it covers. */
function replaceLock(
  logs: DailyLogs,
  event: UpdateLockProperties | ReleaseLock,
  index: number,
  newLock: DailyLogLock,
): DailyLogs {
  const { instanceId, startTime } = newLock
  const foundIndex = startTime ? DailyLog.findIndexForTime(logs, startTime) : index
  assert(
    foundIndex === index,
    `lock must be updated from initial lock date, found incorrect date=${event.date} at index=${index}, expected log at  index=${foundIndex}`,
  )
  // Both callers keep the lock's times when they clone it, so the range follows from the same
  // times as in `addLock`. A log in this range that lacks the lock makes the event fail.
  const lastIndex = findLastIndex(logs, newLock, index)
  return logs.map((log, i) => {
    if (i < index || i > lastIndex) return log
    assert(
      log.findLockByInstanceId(instanceId),
      `failed to find lock in log within expected range for date=${log.date}`,
    )
    const locks = log.locks.map(lock => (lock.instanceId === instanceId ? newLock : lock))
    return changeLog(log, event, { locks })
  })
}

/**
 * Returns the index of the last log that the lock covers. A lock without an end time covers only
 * its first day. If no log includes the end, the index is 0: that is accepted for a lock that
 * starts in the first log, but one that starts at index 2 throws.
 */
function findLastIndex(logs: DailyLogs, { endTime }: DailyLogLock, startIndex: number) {
  // If no log includes the end, the first log counts. Stored events rely on this.
  const endIndex = endTime ? Math.max(DailyLog.findIndexForTime(logs, endTime), 0) : startIndex
  assert(
    endIndex >= startIndex,
    `lock created with endIndex=${endIndex} less than startIndex=${startIndex}`,
  )
  return endIndex
}
