import {
  applyEventEdit,
  clearSavedDutyStatusEvents,
  EventState,
  restoreDutyStatusEvents,
} from 'app/actions/reviewLog'
import { getLogger } from 'app/core/logging'
import { isSameMinute } from 'app/core/time/instant'
import { convertLogDay, type DutyStatusEvent } from 'app/models/log/dailyLogUtils'
import {
  deleteLogEntry,
  type EditedDay,
  type EditRefusal,
  type EventEdit,
  type EventEntry,
  isYMPC,
  updateLogEntries,
  updateSpecialUseTypeLogEntry,
} from 'app/models/log/eventEdits'
import { getLogNow } from 'app/models/log/logClock'
import type { DailyLog } from 'app/models/ModelRegistry'
import type { EditedEvent } from 'app/reducers/wizard/reviewLog'
import type { State } from 'app/types'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useEffect, useState } from 'react'
import { shallowEqual, useStore } from 'react-redux'

interface Selection {
  /** The event being edited. Null before an insertion and after a deletion. */
  token: number | null
  /** The time shown. */
  time: Temporal.Instant | null
  /** True if the driver has picked the time, but not yet the duty status that starts then. */
  isPicked: boolean
  /** True if saving the event's new time removes other events from the day. */
  removesOthers: boolean
}

const logger = getLogger('app.ui.screens.shared.ChangePastDutyStatus')

/** Holds one event of the day under review, and the steps for changing it in the list of events. */
export function usePastEvent(sequenceNo: number | null, onRefusal: (code: EditRefusal) => void) {
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const [opened] = useState(() => openDay(store.getState(), sequenceNo))
  const { log, event: openedEvent } = opened
  const events = useAppSelector(state => state.wizard.reviewLog?.dutyStatusEvents ?? noEvents)
  const hasLogChanged = useAppSelector(
    ({ dailyLogs }) =>
      !opened.isAsRecorded || isOtherDay(opened.storedLog, dailyLogs.byDate[log.date]),
  )
  const [selection, select] = useState<Selection>({
    token: openedEvent?.token ?? null,
    time: openedEvent?.time ?? null,
    isPicked: false,
    removesOthers: false,
  })
  const { token, time, isPicked } = selection
  const event = events.find(event => event.token === token)

  // Do this however the screen closes. Otherwise, the next edit could restore events from this one.
  useEffect(
    () => () => {
      dispatch(clearSavedDutyStatusEvents())
    },
    [dispatch],
  )

  const apply = (edit: EventEdit | EditRefusal) => {
    if (typeof edit === 'string') {
      logger.info(`Event update error: ${edit}`)
      onRefusal(edit)
      return null
    }
    dispatch(applyEventEdit(edit))
    select({
      token: edit.event?.token ?? null,
      time: edit.event?.time ?? time,
      isPicked: false,
      removesOthers: edit.removesOthers ?? false,
    })
    return edit.event
  }

  return {
    log,
    events,
    /** The event as it was when the screen opened. */
    openedEvent,
    event,
    time,
    isPicked,
    removesOthers: selection.removesOthers,
    hasLogChanged,
    canUpdate: !isPicked && (event !== undefined || openedEvent !== undefined),
    pickTime: (picked: Temporal.Instant | null) => {
      // Picked times have no seconds. If the driver picks the event's own minute, nothing changes.
      const isSame = event && picked && isSameMinute(event.time, picked)
      select({ ...selection, time: isSame ? event.time : picked, isPicked: !isSame })
    },
    /** Returns the changed event, or null if the rules don't allow the change. */
    update: (entry: EventEntry) => {
      const day = getDay(store.getState(), log)
      const newTime = isPicked || !event ? time! : event.time
      return apply(
        openedEvent && isYMPC(openedEvent)
          ? updateSpecialUseTypeLogEntry(day, openedEvent.token, newTime, entry)
          : updateLogEntries(day, token, newTime, entry),
      )
    },
    remove: () => apply(deleteLogEntry(getDay(store.getState(), log), token!)),
    /** Moves the event back to its previous time, and restores the other events. */
    takeBackMove: () => {
      dispatch(restoreDutyStatusEvents())
      const { events } = getDay(store.getState(), log)
      const old = events.find(event => event.token === token)!
      select({ token, time: old.time, isPicked: false, removesOthers: false })
    },
  }
}

const noEvents: EditedDay['events'] = []

function openDay({ dailyLogs, wizard }: State, sequenceNo: number | null) {
  const { logDate, dutyStatusEvents } = wizard.reviewLog!
  const log = convertLogDay(logDate, dailyLogs)
  return {
    log,
    isAsRecorded: isAsRecorded(dutyStatusEvents, log.dutyStatusEvents),
    storedLog: dailyLogs.byDate[logDate],
    event: dutyStatusEvents.find(event => sequenceNo !== null && event.sequenceNo === sequenceNo),
  }
}

/**
 * Returns false if the list of events differs from the log. After the phone has recreated the
 * window, the list can contain edits whose screen state is lost. It can also lack events that were
 * recorded in the meantime.
 */
const isAsRecorded = (events: readonly EditedEvent[], recorded: readonly DutyStatusEvent[]) =>
  events.length === recorded.length &&
  events.every(
    ({ editState, sequenceNo }, index) =>
      editState === EventState.Unedited && sequenceNo === recorded[index].sequenceNo,
  )

function getDay(state: State, log: EditedDay['log']): EditedDay {
  const { dailyLogs, user, wizard } = state
  const review = wizard.reviewLog!
  return {
    events: review.savedDutyStatusEvents ?? review.dutyStatusEvents,
    nextToken: review.savedEditEventToken ?? review.editEventToken,
    log,
    logs: dailyLogs.all,
    isELogging: user?.isELogging ?? false,
    now: getLogNow(state),
  }
}

/**
 * Returns true if the log from which the list was loaded has changed. Logging out doesn't count,
 * although it removes the logs.
 */
function isOtherDay(before: DailyLog | undefined, now: DailyLog | undefined) {
  if (!now || before === now) return false
  return (
    before?.initialDutyStatus !== now.initialDutyStatus ||
    before.initialUseType !== now.initialUseType ||
    !shallowEqual(before.locks, now.locks) ||
    !shallowEqual(before.eldEvents, now.eldEvents)
  )
}
