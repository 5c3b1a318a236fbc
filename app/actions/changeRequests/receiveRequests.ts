/*
 * Turns four kinds of backend requests into actions that open them in the driver's logs. The
 * values that all kinds share go to openOnce as an offer, which skips requests that are already
 * known or outside the logs. What is specific to a kind reaches its own opening function through a
 * callback. That callback runs during the update of the logs, with the updater and the completed
 * details.
 */
import type { ChangeRequests, ELDEvent } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { openAssignEldEvents } from './assignedEvents'
import { type ClosedRequest, openRequestClosed } from './coDriverAnswer'
import { openEditEldEvent } from './editEldEvent'
import type { EldEventEdit } from './editedEvent'
import { type HeaderFieldValue, openEditHeaderFields } from './headerFields'
import { type Offer, openOnce } from './openRequest'

/**
 * Fixes the five leading parameters, so that the functions differ only in `Rest`. The arguments
 * are positional: `createdAt` comes after the kind's own values.
 */
type Create<Rest extends unknown[]> = (
  date: string,
  remoteId: string,
  sourceSequenceNo: number | null,
  requestedBy: Offer['requestedBy'],
  requestComment: string | null,
  ...rest: Rest
) => AsyncAction

// Each of these functions opens a request from the backend in the driver's logs, or stores it as
// invalid if it can't be carried out. `createdAt` is now if left out.

export const maybeCreateEditHeaderFieldsChangeRequest: Create<
  [fields: readonly HeaderFieldValue[], createdAt?: Temporal.Instant]
> = (date, remoteId, sourceSequenceNo, requestedBy, requestComment, fields, createdAt) =>
  openOnce(
    { date, remoteId, sourceSequenceNo, requestedBy, requestComment, createdAt },
    (updater, details) => openEditHeaderFields(updater, details, fields),
  )

/**
 * The edit is passed on with the backend's field names and its missing values. Only the date
 * decides whether the request lies within the logs, because no events are given to openOnce.
 */
export const maybeCreateEditEldEventChangeRequest: Create<
  [edit: EldEventEdit, createdAt?: Temporal.Instant]
> = (date, remoteId, sourceSequenceNo, requestedBy, requestComment, edit, createdAt) =>
  openOnce(
    { date, remoteId, sourceSequenceNo, requestedBy, requestComment, createdAt },
    (updater, details) => openEditEldEvent(updater, details, edit),
  )

/**
 * The events are handed over twice: to the opening function, and to openOnce, which takes them
 * into account when it checks that the request lies within the logs.
 */
export const maybeCreateAssignEldEventsChangeRequest: Create<
  [
    vehicle: ChangeRequests.AssignEldEventsVehicle,
    eldEvents: readonly ELDEvent[],
    createdAt?: Temporal.Instant,
  ]
> = (date, remoteId, sourceSequenceNo, requestedBy, requestComment, vehicle, events, createdAt) =>
  openOnce(
    { date, remoteId, sourceSequenceNo, requestedBy, requestComment, createdAt },
    (updater, details) => openAssignEldEvents(updater, details, vehicle, events),
    events,
  )

/** Carries out the co-driver's answer right away, unless `processNow` is false. */
export const maybeCreateRequestClosedChangeRequest: Create<
  [answer: ClosedRequest, createdAt?: Temporal.Instant, processNow?: boolean]
> = (
  date,
  remoteId,
  sourceSequenceNo,
  requestedBy,
  requestComment,
  answer,
  createdAt,
  processNow = true,
) =>
  openOnce(
    { date, remoteId, sourceSequenceNo, requestedBy, requestComment, createdAt },
    (updater, details) => openRequestClosed(updater, details, answer, processNow),
  )
