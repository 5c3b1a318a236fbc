/*
 * Opens backend requests to change header fields of a daily log, and applies the driver's answers
 * to them. Opening checks the paths, settles conflicts with stored requests, and then either
 * stores the request for the driver or rejects it automatically. Applying happens later and writes
 * only the accepted fields. It checks for a co-driver again, since the log can have changed in the
 * meantime.
 */
import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { getLogger } from 'app/core/logging'
import { toSerializedPath } from 'app/models/fieldPaths'
import { ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import type { DailyLogCoDriver } from 'app/models/log/DailyLogParts'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import { describeLock } from 'app/models/log/describeLock'
import { HeaderFieldEdit } from 'app/models/log/headerEdits'
import { ChangeRequests, DailyLog } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { type InvalidReason, rejectAutomatically } from './closeRequest'
import { resolveChangeRequestConflict } from './conflictingRequests'
import { getOrAddRequester, type RequestDetails, saveOpened } from './openRequest'
import { getStoredRequests } from './storedRequests'

export interface HeaderFieldValue {
  /** A path such as "coDriver.firstName". */
  field: string
  value: unknown
}

/** The driver's answer to one field. */
export interface HeaderFieldAnswer extends HeaderFieldValue {
  /** One of `LogIssueStatus`. */
  status: string
}

const { EditHeaderFields } = ChangeRequests
const { EDIT_CO_DRIVER_FIELD_ON_NULL, REPLACED } = ChangeRequestInvalidReasons

const logger = getLogger('app.actions.dailyLog')

/** Opens a request to change header fields, which stay as they are until the driver accepts. */
export async function openEditHeaderFields(
  updater: DailyLogUpdater,
  details: RequestDetails,
  fields: readonly HeaderFieldValue[],
) {
  // One unknown path drops the whole request. Nothing is stored, so openOnce doesn't know the
  // request afterwards and can open it if it arrives again.
  const unknown = fields.find(({ field }) => !isHeaderField(field))
  if (unknown) {
    logger.warn(
      `Header field "${unknown.field}" is invalid. Will not create the change request at this time.`,
    )
    return
  }
  const { date } = details
  // The log has to exist from here on, because getOrAddRequester and saveOpened fetch it without
  // creating it.
  const log = updater.getOrCreateDailyLogForDate(date)
  const stored = await getStoredRequests(updater, date)
  const paths = fields.map(({ field }) => field)
  // Paths are compared as whole strings, so one identical path in both requests makes them
  // conflict.
  const conflicting = stored.filter(
    other =>
      other instanceof EditHeaderFields &&
      other.payload.fields.some(({ field }) => paths.includes(field)),
  )
  logger.debug(
    `There are ${conflicting.length} change requests editing the same header field on ${date}`,
  )
  const isWanted = resolveChangeRequestConflict(updater, details, conflicting)
  const lacksCoDriver = editsMissingCoDriver(log, fields)
  if (lacksCoDriver) {
    logger.error(
      `Trying to edit a co-driver field when there is no co-driver in the daily log on ${date}.`,
    )
  }
  const isValid = isWanted && !lacksCoDriver
  // A request that is about to be rejected is built too, since the rejection needs it. Only a
  // valid one adds its requester to the log's users.
  const request = new EditHeaderFields({
    ...details,
    userId: updater.userId,
    affectedDates: [date],
    payload: new EditHeaderFields.Payload({
      fields: fields.map(({ field, value }) => new HeaderFieldEdit({ field, value })),
      originUserInstanceId: isValid ? getOrAddRequester(updater, details) : null,
    }),
  })
  if (isValid) return saveOpened(updater, request)
  // If both reasons apply, REPLACED is given.
  const reason = isWanted ? EDIT_CO_DRIVER_FIELD_ON_NULL : REPLACED
  rejectAutomatically(updater, request, reason, ' on opening CR')
}

/** Writes the accepted fields into the log, unless the request is no longer possible. */
export function applyHeaderFields(
  updater: DailyLogUpdater,
  { date, payload }: ChangeRequests.EditHeaderFields,
  answers: readonly HeaderFieldAnswer[],
): InvalidReason | undefined {
  const accepted = answers.filter(({ status }) => status === LogIssueStatus.Accepted)
  const log = updater.getDailyLogForDate(date!)
  if (editsMissingCoDriver(log, accepted)) return EDIT_CO_DRIVER_FIELD_ON_NULL
  // Locks apply to whole header fields, so "coDriver.firstName" is looked up as "coDriver".
  const locked = accepted.find(({ field }) => log.isHeaderFieldLocked(field.split('.')[0]))
  if (locked) {
    // This is thrown and not returned, because a returned reason means that the request is no
    // longer possible, whereas the driver can still accept after the co-driver's review.
    throw new Error(
      `${describeLock(locked.field)} Your co-driver has not reviewed your driving time request yet. Please accept this edit after that, or reject it.`,
    )
  }
  // If a path occurs twice among the accepted answers, the last value wins.
  const values = Object.fromEntries(accepted.flatMap(splitCoDriver))
  updater.editHeaderFields(date!, values, payload.originUserInstanceId)
}

/**
 * The first part must be a header field, and the whole path must also exist in the log's model.
 * Otherwise a wrong name after the dot would get through.
 */
function isHeaderField(path: string) {
  return (
    DailyLog.headerFields.has(path.split('.')[0]) &&
    toSerializedPath(Model.getType(DailyLog), path) !== undefined
  )
}

function editsMissingCoDriver(log: DailyLog, fields: readonly HeaderFieldValue[]) {
  // The dot matters: an edit of the whole "coDriver" field is allowed in a log without a
  // co-driver, because it can bring one in.
  return !log.coDriver && fields.some(({ field }) => field.startsWith('coDriver.'))
}

function splitCoDriver({ field, value }: HeaderFieldValue): [path: string, value: unknown][] {
  // An empty value has no parts to split, so the removal of the co-driver stays a single entry.
  if (field !== 'coDriver' || !value) return [[field, value]]
  const coDriver = value as DailyLogCoDriver
  const names = ['firstName', 'lastName', 'email', 'remoteId'] as const
  // One "coDriver" answer becomes four entries, from "coDriver.firstName" to "coDriver.remoteId".
  // A part that the value lacks is passed on as undefined.
  return names.map(name => [`coDriver.${name}`, coDriver[name]])
}
