/*
 * Carries proposed changes of a driver's log from whoever asks for them to the driver who answers.
 * `addChangeRequest` stores a request and notifies the driver, whose phone fetches the pending
 * ones. The answer comes back as log events, from which `followChangeRequests` records when the
 * request was opened and closed. If a co-driver asked in order to hand over driving time, closing
 * the request sends a second one back to report the outcome.
 */
import { BackendError } from 'app/models/BackendError'
import { ChangeRequestStatus, ChangeRequestTypes } from 'app/models/log/changeRequestConstants'
import { EventTypes } from 'app/models/log/dailyLogConstants'
import { EventCode, EventRecordStatus, EventType } from 'app/models/log/eldEventCodes'
import type { Call } from './Call'
import { nodes, now, type Subject } from './resolvers'
import type {
  ChangeRequestRow,
  DriverRow,
  UploadedEldEvent,
  UploadedLog,
  UploadedLogEvent,
} from './tables'

/** The status of a request that phones only get the second time: at a refresh, not at the login. */
export const DRAFT = 'DRAFT'

export const changeRequests = {
  mutations: {
    assign_driving_time_to_co_driver(input: AssignDrivingTimeInput, call) {
      const driver = call.driver()
      const coDriver = call.db.drivers.get(input.co_driver_id)
      // The lock shows which day is meant: the phone has locked that log under this id while the
      // co-driver decides. Without such a log, there is nothing to hand over.
      const log = call.db
        .getLogBook(driver.id)
        .logs.find(({ locks }) => locks?.some(lock => lock.instance_id === input.lock_instance_id))
      if (!coDriver || coDriver.carrier_id !== driver.carrier_id || !log)
        throw new BackendError(BackendError.NodeNotFound)
      // The request belongs to the co-driver, and the asking driver is kept as the actor. The lock
      // id marks it as one whose outcome must be reported back.
      const request = addChangeRequest(call, coDriver, {
        min_date: log.date,
        type: ChangeRequestTypes.ASSIGN_ELD_EVENTS,
        payload: describeDriving(log, input),
        requested_by_actor: describeActor(driver, 'CO_DRIVER'),
        request_comment: input.comment,
        lock_instance_id: input.lock_instance_id,
      })
      return { co_driver_daily_log_change_request: request }
    },
  },

  types: {
    Driver: {
      pending_daily_log_change_requests(
        { id }: DriverRow,
        { min_date }: { min_date: string },
        { db },
      ) {
        // The list keeps the rows as they were before the loop. A draft is saved as pending below
        // but still counts as a draft in this answer, so it first appears in the next one.
        const requests = db.changeRequests.filter(request => request.driver_id === id)
        for (const request of requests) {
          if (request.status === DRAFT)
            db.changeRequests.save({ ...request, status: ChangeRequestStatus.PENDING })
        }
        // Dates are compared as text, which is right for the form 2024-05-09, where the year comes
        // first and the digits are padded.
        return nodes(
          requests.filter(
            request =>
              request.status === ChangeRequestStatus.PENDING && request.min_date >= min_date,
          ),
        )
      },
      // Lets the asking driver follow requests that are stored under the co-driver. The check of
      // the actor keeps out those that somebody else has made.
      co_driver_daily_log_change_requests: (
        { id }: DriverRow,
        args: { co_driver_id: string; lock_instance_id: string },
        { db },
      ) =>
        nodes(
          db.changeRequests.filter(
            request =>
              request.driver_id === args.co_driver_id &&
              request.lock_instance_id === args.lock_instance_id &&
              request.requested_by_actor.id === id,
          ),
        ),
    },
  },
} satisfies Subject

/**
 * What the asker decides. `addChangeRequest` fills in the rest.
 */
type NewChangeRequest = Pick<
  ChangeRequestRow,
  'min_date' | 'type' | 'payload' | 'requested_by_actor' | 'request_comment' | 'lock_instance_id'
>

/** Asks the driver to change the logs. */
export function addChangeRequest(call: Call, driver: DriverRow, request: NewChangeRequest) {
  // The row is saved before the notification, so a phone that reacts at once finds it.
  // `source_sequence_no` records how far the driver's log book had got when the request was made.
  const row = call.db.changeRequests.save({
    id: call.db.createId(),
    driver_id: driver.id,
    created_at: now(),
    status: ChangeRequestStatus.PENDING,
    source_sequence_no: call.db.getLogBook(driver.id).sequence_no,
    opened_sequence_no: null,
    closed_sequence_no: null,
    response_comment: null,
    ...request,
  })
  call.notifyDriver(driver, 'DailyLogChangeRequest')
  return row
}

/** Updates change requests, which drivers answer with events of their logs. */
export function followChangeRequests(events: readonly UploadedLogEvent[], call: Call) {
  const driver = call.driver()
  for (const { change_request_id, sequence_no, type, payload } of events) {
    // The row is read anew for each event, because an earlier event of the same upload may have
    // just opened the request.
    const request = call.db.changeRequests.get(change_request_id)
    // Skips events that answer no request, since `request` is then undefined, and requests of
    // other drivers. A closed request is final, so an event that is uploaded again changes nothing
    // and sends no second report.
    if (request?.driver_id !== driver.id || request.closed_sequence_no !== null) continue
    // The first event that names the request opens it, and later ones keep that number. If event
    // 41 refers to it and 42 closes it, it's opened at 41 and closed at 42; if 42 is the only
    // event, both numbers are 42.
    const opened = { ...request, opened_sequence_no: request.opened_sequence_no ?? sequence_no }
    if (type !== EventTypes.CLOSE_CHANGE_REQUEST) {
      call.db.changeRequests.save(opened)
      continue
    }
    // A closing event without a payload or a status makes the request invalid instead of leaving
    // it pending.
    const { status = ChangeRequestStatus.INVALID, comment = null } = (payload ?? {}) as Answer
    call.db.changeRequests.save({
      ...opened,
      closed_sequence_no: sequence_no,
      status,
      response_comment: comment,
    })
    if (request.lock_instance_id) notifyCoDriver(request, status, comment, call)
  }
}

/**
 * Copies the name and email into the request, so it keeps showing them as they were when it was
 * made.
 */
const describeActor = (
  {
    id,
    first_name,
    last_name,
    email,
  }: Pick<DriverRow, 'id' | 'first_name' | 'last_name' | 'email'>,
  role: string,
) => ({ id, role, first_name, last_name, email })

/** Reports the outcome to the driver who handed over the driving time, and unlocks that log. */
function notifyCoDriver(
  request: ChangeRequestRow,
  status: string,
  comment: string | null,
  call: Call,
) {
  const asker = call.db.drivers.get(request.requested_by_actor.id)
  if (!asker) return
  // The lock id travels in the payload, while the field of the row stays null. Otherwise, closing
  // this report would trigger a report about it in turn, and so on between the two drivers.
  addChangeRequest(call, asker, {
    min_date: request.min_date,
    type: ChangeRequestTypes.CHANGE_REQUEST_CLOSED,
    payload: {
      source_change_request_id: request.id,
      lock_instance_id: request.lock_instance_id,
      status,
    },
    requested_by_actor: describeActor(call.driver(), 'CO_DRIVER'),
    request_comment: comment,
    lock_instance_id: null,
  })
}

/** Returns the driving as the co-driver's log should show it, from its first event to its last. */
function describeDriving(log: UploadedLog, input: AssignDrivingTimeInput) {
  const events = log.eld_events ?? []
  const driving = events.find(event => event.sequence_no === input.driving_event_sequence_no)
  if (!driving) throw new BackendError(BackendError.NodeNotFound)
  // Times are compared as numbers, so two texts with different offsets can still mean the same
  // moment.
  const [start, end] = [Date.parse(input.start_time), Date.parse(input.end_time)]
  // Both limits are left out because the result gets its own first and last event; including them
  // here would double those.
  const within = events.filter(event => {
    const time = Date.parse(event.event_time)
    return isDriven(event) && time > start && time < end
  })
  // Looks for a real change of duty status at the very end. For 8:30 to 9:30 of a drive that lasts
  // until 10:00 there is none, so a copy of the driving event at 9:30 with the on-duty code ends
  // the driving. For an end at 10:00, the event that ended the drive is used.
  const last = events.find(event => isDutyStatus(event) && Date.parse(event.event_time) === end)
  const { OnDuty } = EventCode.DutyStatusChange
  return {
    vehicle: log.vehicles?.find(({ instance_id }) => instance_id === driving.vehicle_instance_id),
    eld_events: [
      { ...driving, event_time: input.start_time },
      ...within,
      last ?? { ...driving, event_time: input.end_time, event_code: OnDuty },
    ],
  }
}

/**
 * Leaves out events that are no longer active or belong to no identified driver, as well as types
 * that say nothing about the driving, such as logins.
 */
const isDriven = (event: UploadedEldEvent) =>
  event.event_record_status === EventRecordStatus.Active &&
  !event.is_unidentified &&
  [EventType.DutyStatusChange, EventType.IntermediateLog].some(type => type === event.event_type)

const isDutyStatus = (event: UploadedEldEvent) =>
  isDriven(event) && event.event_type === EventType.DutyStatusChange

/**
 * The payload of the event that closes a request.
 */
interface Answer {
  status?: string
  comment?: string | null
}

/**
 * `driving_event_sequence_no` names the event that began the drive, while the two times say which
 * part of it is handed over.
 */
interface AssignDrivingTimeInput {
  co_driver_id: string
  lock_instance_id: string
  driving_event_sequence_no: number
  start_time: string
  end_time: string
  comment: string | null
}
