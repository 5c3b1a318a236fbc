/*
 * Turns the edited list of one day into changes to the daily logs, all through a single updater.
 * It first checks that the log still has the events that were loaded, then works out what was
 * deleted, added and edited and where the use type changes, and only then applies the changes. A
 * last comparison of the logs before and after guards against lost driving, and the upload is
 * queued once that has passed.
 */
import { withBusyFlag } from 'app/actions/busy'
import {
  type DailyLogUpdater,
  updateDailyLogs,
  uploadLogs,
  type VehicleChoice,
} from 'app/actions/dailyLog'
import { getIndicatorsAt, typedPosition } from 'app/actions/eld/eventValues'
import { ENTRIES_WITHDRAWN } from 'app/actions/eld/types'
import { assert } from 'app/core/assert'
import { deepEqual } from 'app/core/deepEqual'
import { getLogger } from 'app/core/logging'
import { DutyStatusEventTypes, SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import {
  convertDailyLog,
  convertDailyLogs,
  convertDutyStatusEventFields,
  convertUseTypeEventFields,
  type DutyStatusEvent,
  hasLostDriving,
  isAhead,
} from 'app/models/log/dailyLogUtils'
import { EditEldEventError, EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import { EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { type DailyLog, ELDEvents } from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import type { EditedEvent } from 'app/reducers/wizard/reviewLog'
import type { AsyncAction } from 'app/types'
import {
  addUseTypeChange,
  createVehicleChanger,
  type EventValues,
  findEditedEvent,
  repeatEvent,
  replaceEvent,
} from './recording'
import { EventState } from './types'

/** An event in the list, and the values that move it to another vehicle, if any. */
interface Edit {
  entry: EditedEvent
  vehicle: EventValues
}

const logger = getLogger('app.actions.reviewLog')

/** Records the driver's changes to the list of events in the log. */
export const updateDailyLogEvents =
  (choice: VehicleChoice = {}): AsyncAction =>
  async ({ dispatch }) => {
    // Leaving out the vehicle type passes; only an explicit choice of the connected vehicle is
    // refused.
    assert(
      choice.vehicleType !== SelectedVehicleTypes.Connected,
      'Selected vehicle for editing a past duty status event should not be the currently connected vehicle.',
    )
    const update = updateDailyLogs(updater => recordEdits(updater, choice))
    await dispatch(withBusyFlag('UPDATING DUTY STATUS CHANGE EVENTS', update))
  }

function recordEdits(updater: DailyLogUpdater, choice: VehicleChoice) {
  const {
    logDate,
    initialDutyStatusEvents: loaded,
    dutyStatusEvents,
  } = updater.state.wizard.reviewLog!
  const log = updater.getOrCreateDailyLogForDate(logDate)
  // The module or the office may have changed the log just before this update.
  checkCurrent(deepEqual(getNumbers(convertDailyLog(log).dutyStatusEvents), getNumbers(loaded)))
  // A deletion shows only by absence: with 4, 5 and 6 loaded and 4 and 6 left in the list, 5 is
  // deleted.
  const kept = new Set(dutyStatusEvents.map(({ sequenceNo }) => sequenceNo))
  const deleted = loaded.filter(({ sequenceNo }) => !kept.has(sequenceNo))
  const changeVehicle = createVehicleChanger(updater, logDate, choice)
  const edits = dutyStatusEvents.map(entry => ({
    entry,
    vehicle: takesVehicle(entry) ? changeVehicle(entry) : {},
  }))
  const added = edits.filter(({ entry }) => entry.editState === EventState.New)
  const edited = findEdited(edits)
  const newUses = findNewUses(edits, log.initialUseType)
  logger.debug(
    `There are ${loaded.length} original events, ${deleted.length} deleted, ${added.length} added, ${edited.length} edited, and ${newUses.length} use type events added.`,
  )

  // The sets are complete before the first change, so nothing added here can alter what counts as
  // edited or as a new use.
  for (const edit of newUses) addUse(updater, edit)
  for (const edit of added) addDutyStatus(updater, log, edit)
  for (const { sequenceNo } of deleted) updater.deleteEldEvent(logDate, sequenceNo!)
  if (deleted.some(({ time }) => isAhead(time)))
    updater.addSuccessAction({ type: ENTRIES_WITHDRAWN })
  // Goes in list order, so that events sharing a time are recorded again in the sequence they had.
  for (const edit of edited) {
    if (edit.entry.editState === EventState.Edited) replaceEdited(updater, log, edit)
    else repeatEvent(updater, logDate, findEditedEvent(log, edit.entry.sequenceNo))
  }
  // Compare all logs, because driving that continues from the day before has no event in this log.
  const { dailyLogs, initialDailyLogs, state } = updater
  // Has to come after the changes above, since it compares the updater's logs with their initial
  // state. The check is skipped for a user with `isELogging`.
  const [before, after] = [initialDailyLogs, dailyLogs].map(convertDailyLogs)
  checkCurrent(state.user?.isELogging || !hasLostDriving(before, after))
  updater.addSuccessAction(uploadLogs())
}

/**
 * Compares numbers and their order, not contents: 4, 5 against 4, 5, 6 counts as changed.
 */
const getNumbers = (events: readonly DutyStatusEvent[]) =>
  events.map(({ sequenceNo }) => sequenceNo)

function checkCurrent(isCurrent: boolean) {
  if (!isCurrent) throw new EditEldEventError(EditEldEventErrorTypes.DailyLogChanged)
}

/**
 * Returns the edited events, and those after them at exactly the same time. Events with the same
 * time are ordered by their numbers, and the last one determines the status.
 */
function findEdited(edits: readonly Edit[]) {
  const edited: Edit[] = []
  for (const edit of edits) {
    const { editState, isUnidentified, time } = edit.entry
    // Compares with the last event collected, so a chain can grow: if 5 is edited at 10:00, and 6
    // at 10:00 and 7 at 10:05 are unedited, 5 and 6 are returned. Before the first edited event
    // there is nothing to follow.
    const follows = !isUnidentified && edited.at(-1)?.entry.time.equals(time)
    if (editState === EventState.Edited || (editState === EventState.Unedited && follows)) {
      edited.push(edit)
    }
  }
  return edited
}

/**
 * A new entry that already names a vehicle keeps it, and an unedited one is never moved.
 */
const takesVehicle = ({ editState, vehicleInstanceId }: EditedEvent) =>
  editState === EventState.Edited || (editState === EventState.New && !vehicleInstanceId)

/**
 * Returns the events that need a use type change before them. Unidentified driving doesn't have a
 * use type yet.
 */
function findNewUses(edits: readonly Edit[], initialUseType: number) {
  // Carries the use type from entry to entry, so the list must be in order of time. Starting from
  // 1, entries of type 1, 2, 2 need one change, before the first 2. An entry that is itself a use
  // type change sets the type without needing another.
  let useType: unknown = initialUseType
  return edits.filter(({ entry }) => {
    if (entry.isUnidentified) return false
    const isNew = !isUseTypeChange(entry) && entry.eventCodes.type !== useType
    useType = entry.eventCodes.type
    return isNew
  })
}

const isUseTypeChange = ({ eventType }: DutyStatusEvent) =>
  eventType === DutyStatusEventTypes.UseTypeChange

function addUse(updater: DailyLogUpdater, { entry, vehicle }: Edit) {
  // Puts the change just before its event. For an event in the first 100 ms of a log's day that is
  // the day before, so the log is looked up by time.
  const eventDateTime = entry.time.subtract({ milliseconds: 100 })
  const log = updater.getOrCreateDailyLogForTime(eventDateTime)
  // Each value falls back separately, and only if it is null or undefined; a latitude of 0 is
  // kept.
  const { latitude, longitude, dxSinceLastFix } = entry
  addUseTypeChange(updater, {
    ...convertUseTypeEventFields(entry),
    ...vehicle,
    ...getIndicatorsAt(log, eventDateTime),
    eventDateTime,
    latitude: latitude ?? typedPosition.latitude,
    longitude: longitude ?? typedPosition.longitude,
    dxSinceLastFix: dxSinceLastFix ?? typedPosition.dxSinceLastFix,
  })
}

function addDutyStatus(updater: DailyLogUpdater, log: DailyLog, { entry, vehicle }: Edit) {
  logger.debug(`Will add new ELD event ${JSON.stringify(entry)} into daily log on ${log.date}`)
  // Later spreads win: the entry's own fields replace the typed position and the indicators, the
  // chosen vehicle replaces those, and the origin is a driver edit whatever came before.
  const event = new ELDEvents.DutyStatusChange({
    ...typedPosition,
    ...getIndicatorsAt(log, entry.time),
    ...convertDutyStatusEventFields(entry),
    ...vehicle,
    eventRecordOrigin: EventRecordOrigin.DriverEdit,
  })
  updater.addEldEvent(log.date, event)
}

function replaceEdited(updater: DailyLogUpdater, log: DailyLog, { entry, vehicle }: Edit) {
  const event = findEditedEvent(log, entry.sequenceNo)
  const convert = isUseTypeChange(entry) ? convertUseTypeEventFields : convertDutyStatusEventFields
  // Indicators are looked up again only if the time has moved; otherwise `false` is spread, which
  // adds nothing.
  replaceEvent(updater, log.date, event, {
    ...convert(entry),
    ...vehicle,
    ...(!recordEquals(event.eventDateTime, entry.time) && getIndicatorsAt(log, entry.time)),
  })
}
