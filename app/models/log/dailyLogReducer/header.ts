/*
 * Applies header edits and new users to one day's log. Both functions check the event against the
 * current log first and throw if it doesn't fit, so a rejected event changes nothing.
 */
import { assert } from 'app/core/assert'
import { setSerializedField } from '../../fieldPaths'
import type { AddUser, EditHeaderFields } from '../DailyLogEvents'
import { DailyLogUserInfo } from '../DailyLogParts'
import { changeLog, type DailyLogs, replaceLog } from './changes'

export function editHeaderFields(
  logs: DailyLogs,
  event: EditHeaderFields,
  index: number,
): DailyLogs {
  const log = logs[index]
  // A released lock stays in the list with `isActive` false, so it has to be filtered out here.
  const locked = log.locks.filter(lock => lock.isActive).flatMap(lock => lock.headerFields)
  const edited = event.payload.fields.reduce((edited, { field, value }) => {
    // A lock names whole fields, but an edit can address a part of one: a lock on `a` also blocks
    // the path `a.b`.
    assert(!locked.includes(field.split('.')[0]), `cannot edit locked header field=${field}`)
    return setSerializedField(edited, field, value)
  }, log)
  // A signature covers the header as it was, so an edit resets it.
  return replaceLog(logs, index, changeLog(edited, event, { isSigned: false }))
}

export function addUser(logs: DailyLogs, event: AddUser, index: number): DailyLogs {
  const log = logs[index]
  const { payload, createdAt } = event
  assert(
    !log.getUserByInstanceId(payload.instanceId),
    `user instance=${payload.instanceId} already exists on log=${log.date}`,
  )
  const user = new DailyLogUserInfo({
    ...payload,
    changeRequestRemoteId: event.changeRequestId,
    initialActivityTime: createdAt,
    lastActivityTime: createdAt,
  })
  return replaceLog(logs, index, changeLog(log, event, { users: [...log.users, user] }))
}
