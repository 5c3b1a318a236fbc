/*
 * Defines the reasons for which a change request can fail and the error that carries one of them.
 * The keys of one table of descriptions become the reason names, and the same table supplies the
 * text for a reason. Both the names and the lookup go into `createErrorClass`, so that the error,
 * its reasons and their texts stay in step.
 */
import { createErrorClass } from 'app/core/createErrorClass'
import { nameTable } from 'app/core/nameTable'

/**
 * The reason names are taken from these keys, both in the type and at run time, so a new reason
 * needs an entry here and nowhere else.
 */
const descriptions = {
  INVALID_GENERIC: 'Invalid change request.',
  INACTIVE: 'Change request is inactive on server.',
  REPLACED: 'Change request has been replaced by new one.',
  EXPIRED: 'Change request has expired.',
  EDIT_CO_DRIVER_FIELD_ON_NULL: 'Editing a field of non-existing co-driver.',
  INVALID_HEADER_FIELD: 'Editing an invalid header field.',
  EDIT_ELD_EVENT_NOT_FOUND: 'Source ELD event for editing does not exist.',
  CREATE_ELD_EVENT_INVALID_TYPE: 'New ELD event has invalid type.',
  CREATE_ELD_EVENT_INVALID_TIME: 'New ELD event is not within the past of its day.',
  CREATE_ELD_EVENT_OVERLAP: 'New ELD event overlaps with existing one.',
  MISSING_UPDATED_ELD_EVENT: 'Updated ELD event missing in daily log.',
  LOCK_NOT_FOUND: 'Lock associated with closed request does not exist.',
  ALREADY_UNLOCKED: 'Lock associated with closed request was already released.',
  LOCK_REASON_MISMATCH: 'Lock associated with closed request has wrong reason.',
  LOCK_MISSING_DATA: 'Lock associated with closed request is missing data.',
  CLOSED_CHANGE_REQUEST_MISMATCH: 'Closed request is not the one associated with the lock.',
  CLOSED_CHANGE_REQUEST_NOT_FOUND: 'Lock does not have an associated change request.',
  ASSIGNED_ELD_EVENT_NOT_FOUND: 'Assigned ELD event in closed request does not exist.',
  INVALID_ASSIGNED_ELD_EVENTS: 'List of assigned ELD events in closed request is invalid.',
}

/** Why a change request can't be opened or carried out. */
export const ChangeRequestInvalidReasons = {
  ...nameTable(...(Object.keys(descriptions) as (keyof typeof descriptions)[])),
  // The cast only satisfies the type checker. A reason that has no entry above gives undefined,
  // which the return type makes callers deal with.
  _toDescription: (reason: string): string | undefined =>
    descriptions[reason as keyof typeof descriptions],
}

export class ChangeRequestError extends createErrorClass(
  'ChangeRequestError',
  ChangeRequestInvalidReasons,
  ChangeRequestInvalidReasons._toDescription,
  'reason for invalid change request was not recognized',
) {}
