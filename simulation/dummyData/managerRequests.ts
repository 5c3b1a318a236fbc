import {
  maybeCreateEditEldEventChangeRequest,
  maybeCreateEditHeaderFieldsChangeRequest,
} from 'app/actions/changeRequests'
import { DailyLogCoDriver } from 'app/models/log/DailyLogParts'
import { EventCode, EventRecordStatus, EventType } from 'app/models/log/eldEventCodes'
import type { DailyLog } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'

// Change requests that seem to come from a manager. The developer types all arguments.

const manager = {
  role: 'MANAGER',
  id: '3001',
  first_name: 'Hollis',
  last_name: 'Tremaine',
  email: 'hollis@korvanta.example',
}

const sourceSequenceNo = 99

/**
 * Requests a change of a header field. "coDriver" takes a first name, a last name and an email
 * address, separated by spaces.
 */
export const requestHeaderEdit = (date: string, field: string, text: string, remoteId: string) => {
  const value = (field === 'coDriver' && readCoDriver(text)) || text || null
  return maybeCreateEditHeaderFieldsChangeRequest(date, remoteId, sourceSequenceNo, manager, '', [
    { field, value },
  ])
}

/**
 * Requests another status for the day's duty status event with this index, starting at 0. Without a
 * status, requests its deletion, and without an index, a new event. Does nothing if there is no
 * such event.
 */
export const requestEventEdit =
  (date: string, index: string, status: string, remoteId: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    const log = getState().dailyLogs.byDate[date]
    const edit = index ? describeEdit(log, index, status) : describeNewEvent(date, status)
    if (!edit) return
    await dispatch(
      maybeCreateEditEldEventChangeRequest(date, remoteId, sourceSequenceNo, manager, '', edit),
    )
  }

function describeNewEvent(date: string, status: string) {
  return {
    event_type: EventType.DutyStatusChange,
    event_code: readDutyStatus(status),
    event_time: `${date}T12:38:20Z`,
  }
}

function describeEdit(log: DailyLog | undefined, index: string, status: string) {
  const event = log?.activeEldEvents.filter(
    ({ eventType }) => eventType === EventType.DutyStatusChange,
  )[Number.parseInt(index, 10)]
  if (!event) return undefined
  const { sequenceNo: sequence_no } = event
  return status
    ? { sequence_no, event_code: readDutyStatus(status), location_description: 'Salina, KS' }
    : { sequence_no, event_status: EventRecordStatus.InactiveChanged }
}

function readDutyStatus(text: string) {
  const { OffDuty, SleeperBerth, Driving, OnDuty } = EventCode.DutyStatusChange
  const codes: Record<string, number> = { ON: OnDuty, D: Driving, SB: SleeperBerth }
  return codes[text] ?? OffDuty
}

function readCoDriver(text: string) {
  const [firstName, lastName, email] = text.trim().split(/\s+/)
  if (!email) return undefined
  const remoteId = `CD:${firstName}:${lastName}:001`
  return new DailyLogCoDriver({ firstName, lastName, email, remoteId })
}
