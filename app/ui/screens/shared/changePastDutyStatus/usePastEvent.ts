import {
  applyEventEdit,
  clearSavedDutyStatusEvents,
  EventState,
  restoreDutyStatusEvents,
} from 'app/actions/reviewLog'
import { getLogger } from 'app/core/logging'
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
  /** The event under edit; none before an insertion and after a deletion. */
  token: number | null
  /** The time shown. */
  time: Temporal.Instant | null
  /** It was picked, and waits for the duty status that begins then. */
  isPicked: boolean
  /** Recording the event's new time takes others out of the day. */
  removesOthers: boolean
}

const logger = getLogger('app.ui.screens.shared.ChangePastDutyStatus')

/** One event of the day under review, and the steps by which the driver changes it in the list. */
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

  // However the screen is left, the next edit must not go back to what this one kept.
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
    /** As it was when the screen opened. */
    openedEvent,
    event,
    time,
    isPicked,
    removesOthers: selection.removesOthers,
    hasLogChanged,
    canUpdate: !isPicked && (event !== undefined || openedEvent !== undefined),
    pickTime: (picked: Temporal.Instant | null) =>
      select({ ...selection, time: picked, isPicked: true }),
    /** Gives the event as it is now, or null if the rules refuse it. */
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
    /** The event goes back to the time that it had, and the others come back. */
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
 * After the phone has made the window anew the list can hold edits whose choices are gone, or lack what was
 * recorded meanwhile.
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

/** What the list was loaded from has changed. A log-out, which takes the logs away, is no change. */
function isOtherDay(before: DailyLog | undefined, now: DailyLog | undefined) {
  if (!now || before === now) return false
  return (
    before?.initialDutyStatus !== now.initialDutyStatus ||
    before.initialUseType !== now.initialUseType ||
    !shallowEqual(before.locks, now.locks) ||
    !shallowEqual(before.eldEvents, now.eldEvents)
  )
}
