/*
 * Records violations on one day's log and updates them later by instance ID. An ID must be unique
 * within its log: `addViolation` rejects a duplicate, and `updateViolation` throws if the ID isn't
 * there.
 */
import { assert } from 'app/core/assert'
import type { AddViolation, UpdateViolation } from '../DailyLogEvents'
import { Violation } from '../Violation'
import { changeLog, type DailyLogs, replaceLog } from './changes'

export function addViolation(logs: DailyLogs, event: AddViolation, index: number): DailyLogs {
  const log = logs[index]
  const { payload } = event
  assert(
    log.violations.every(violation => violation.instanceId !== payload.instanceId),
    `duplicate instanceId ${payload.instanceId}`,
  )
  // `isCleared` comes after the payload, so a new violation starts uncleared whatever the payload
  // says.
  const violations = [...log.violations, new Violation({ ...payload, isCleared: false })]
  return replaceLog(logs, index, changeLog(log, event, { violations }))
}

export function updateViolation(logs: DailyLogs, event: UpdateViolation, index: number): DailyLogs {
  const log = logs[index]
  const { instanceId, endTime, isCleared } = event.payload
  assert(endTime !== null || isCleared !== null, 'at least one of endTime or isCleared must be set')
  assert(
    log.violations.some(violation => violation.instanceId === instanceId),
    `instanceId ${instanceId} not found`,
  )
  // Null means that a value stays as it is, so an end time can be replaced but not removed. False
  // isn't null, so `isCleared` can also be set back from true to false.
  const violations = log.violations.map(violation =>
    violation.instanceId === instanceId
      ? violation.clone({
          endTime: endTime ?? violation.endTime,
          isCleared: isCleared ?? violation.isCleared,
        })
      : violation,
  )
  return replaceLog(logs, index, changeLog(log, event, { violations }))
}
