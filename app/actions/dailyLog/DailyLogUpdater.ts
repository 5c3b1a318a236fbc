import { updateChangeRequestInStore } from 'app/actions/changeRequests/storedRequests'
import { assert } from 'app/core/assert'
import type { StorageOperation, Transaction } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { SystemInfo } from 'app/core/SystemInfo'
import type { ActionWith } from 'app/core/store'
import { toSerializedPath } from 'app/models/fieldPaths'
import { isAwaited } from 'app/models/log/awaitedDays'
import { EventTypes, SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import { type DailyLogs, dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { EventRecordStatus, EventType, isEventCode } from 'app/models/log/eldEventCodes'
import { HeaderFieldEdit } from 'app/models/log/headerEdits'
import {
  type ChangeRequest,
  DailyLog,
  type DailyLogEvent,
  DailyLogEvents,
  type ELDEvent,
} from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { saveChangeRequest } from 'app/services/localStorage/changeRequests'
import { saveDailyLogEvent } from 'app/services/localStorage/dailyLogs'
import type { FunctionAction, State } from 'app/types'
import { addEmptyEntries, createInitLog } from './replayEvents'
import { describeVehicleChoice, type SelectedVehicle, type VehicleType } from './vehicleChoice'

const logger = getLogger('app.actions.dailyLog')

/**
 * Changes a driver's logs within one transaction. Each change is a numbered event, applied to
 * `dailyLogs` immediately. The rows are written after the update function has finished.
 */
export class DailyLogUpdater {
  readonly userId: number | null
  /** The newest log when the transaction started. */
  readonly today: DailyLog | null
  readonly initialDailyLogs: DailyLogs
  dailyLogs: DailyLogs
  maxEldSequenceNo: number
  maxSequenceNo: number
  readonly newEvents: DailyLogEvent[] = []
  /**
   * The backend's ID of the change request that is being carried out. New events are marked with
   * it.
   */
  changeRequestId: string | null = null
  readonly successActions: unknown[] = []
  private readonly writes: StorageOperation<unknown>[] = []

  constructor(
    /** For reading. The database doesn't have this updater's own changes yet. */
    readonly tx: Transaction,
    /** The state when the transaction started. */
    readonly state: State,
  ) {
    const { dailyLogs, user } = state
    this.userId = user?.id ?? null
    this.today = dailyLogs.today
    this.initialDailyLogs = dailyLogs.all
    this.dailyLogs = dailyLogs.all
    this.maxEldSequenceNo = dailyLogs.maxEldSequenceNo
    this.maxSequenceNo = dailyLogs.maxSequenceNo
  }

  /**
   * Adds an action to dispatch once everything is committed and in the store, in the order of the
   * calls.
   */
  addSuccessAction<Payload>(action: ActionWith<Payload> | FunctionAction<unknown>) {
    this.successActions.push(action)
  }

  findDailyLogForDate(date: string): DailyLog | null {
    return this.dailyLogs[DailyLog.findIndexForDate(this.dailyLogs, date)] ?? null
  }

  getDailyLogForDate(date: string): DailyLog {
    const log = this.findDailyLogForDate(date)
    assert(log, `missing daily log for date=${date}`)
    return log
  }

  getOrCreateDailyLogForDate(date: string): DailyLog {
    if (!this.findDailyLogForDate(date)) this.createDailyLog(date)
    const log = this.findDailyLogForDate(date)
    assert(log, `failed to create daily log for date=${date}`)
    return log
  }

  /**
   * Returns the log for this time, and creates it if necessary. Around midnight, this may not be
   * today's log.
   */
  getOrCreateDailyLogForTime(time: Temporal.Instant): DailyLog {
    return this.getOrCreateDailyLogForDate(this.getDateForTime(time))
  }

  /** Returns the date of the log that contains this time, even if the log doesn't exist yet. */
  getDateForTime(time: Temporal.Instant): string {
    const { carrier } = this.state
    assert(carrier, 'user or carrier missing')
    return DailyLog.getDateForTime(this.dailyLogs, carrier, time)
  }

  getNextVehicleInstanceId(date: string) {
    return this.getNextInstanceId(date, this.getDailyLogForDate(date).vehicles)
  }

  getNextUserInstanceId(date: string) {
    return this.getNextInstanceId(date, this.getDailyLogForDate(date).users)
  }

  getNextLockInstanceId(date: string) {
    return this.getNextInstanceId(date, this.getDailyLogForDate(date).locks)
  }

  createDailyLog(date: string) {
    const { carrier, user } = this.state
    assert(carrier && user, 'user or carrier missing')
    const { exists, index } = DailyLog.getSlotForDate(this.dailyLogs, carrier, date)
    assert(!exists, `cannot create daily log that already exists for date=${date}`)
    // A day before the newest one must start at the same time of day as its neighbors.
    const [previous, next] = [this.dailyLogs[index - 1], this.dailyLogs[index]]
    const logDay = next ? (previous ?? next).carrier : carrier
    return this.addDailyLogEvent(createInitLog(date, user, carrier, logDay))
  }

  /** Numbers the ELD event and adds it. The result's payload is the event as stored. */
  addEldEvent(date: string, eldEvent: ELDEvent) {
    const { eventType, eventCode } = eldEvent
    assert(eventType, 'event missing type')
    // A stored event with an invalid code could make the whole log unreadable.
    assert(isEventCode(eventType, eventCode), `event type=${eventType} has no code=${eventCode}`)
    assert(eldEvent.eventRecordOrigin, 'event missing origin')
    if (!eldEvent.vehicleInstanceId && eldEvent.eventType !== EventType.DriverLoginLogout) {
      logger.debug(`device: ${JSON.stringify(this.state.device)}`)
      logger.debug(`vehicle: ${JSON.stringify(this.state.vehicle)}`)
      logger.debug(`event: ${JSON.stringify(eldEvent)}`)
      logger.error(`event type ${eldEvent.eventType} missing vehicle`)
    }
    const vehicleInstanceId = this.findVehicleInstanceId(date, eldEvent.vehicleInstanceId)
    this.maxEldSequenceNo += 1
    const payload = eldEvent.clone({ sequenceNo: this.maxEldSequenceNo, vehicleInstanceId })
    return this.addDailyLogEvent(new DailyLogEvents.AddEldEvent({ date, payload }))
  }

  editEldEventStatus(date: string, sequenceNo: number, eventStatus: number) {
    const { EditEldEventStatus } = DailyLogEvents
    const payload = new EditEldEventStatus.Payload({ sequenceNo, eventStatus })
    return this.addDailyLogEvent(new EditEldEventStatus({ date, payload }))
  }

  deleteEldEvent(date: string, sequenceNo: number) {
    return this.editEldEventStatus(date, sequenceNo, EventRecordStatus.InactiveChanged)
  }

  addDailyLogEvent<E extends DailyLogEvent>(event: E): E {
    assert(
      event.userId === null || event.userId === this.userId,
      `event is for a different user=${event.userId}, expected=${this.userId}`,
    )
    this.maxSequenceNo += 1
    const numbered = event.clone({
      userId: this.userId,
      sequenceNo: this.maxSequenceNo,
      changeRequestId: event.changeRequestId ?? this.changeRequestId,
      appBuildNumber: event.appBuildNumber ?? Number(SystemInfo.appBuildNumber),
    })
    const { type, date, sequenceNo, payload } = numbered
    logger.debug(
      `adding new daily log event to db, type=${type} date=${date} sequenceNo=${sequenceNo}`,
    )
    if (logger.isEnabledFor('TRACE')) {
      logger.trace(`daily log event payload=${JSON.stringify(payload)}`)
    }
    this.dailyLogs = dailyLogReducer(addEmptyEntries(this.dailyLogs, numbered), numbered)
    this.newEvents.push(numbered)
    this.writes.push(saveDailyLogEvent(numbered))
    return numbered
  }

  /** Adds the events that carry out a step of the request, and saves the request. */
  updateChangeRequest(request: ChangeRequest, events: readonly DailyLogEvent[] = []) {
    const { id, remoteId, status } = request
    logger.debug(
      `applying ${events.length} daily log events for updating changeRequestId=${id} remoteId=${remoteId} to status=${status}`,
    )
    const closingType = EventTypes.CLOSE_CHANGE_REQUEST
    const lastType = events.at(-1)?.type ?? 'no event'
    assert(
      !request.isClosed || remoteId === null || lastType === closingType,
      `the last event when closing a non-local change request should be ${closingType} but found ${lastType}`,
    )
    for (const event of events.map(event => this.addDailyLogEvent(event))) {
      const { changeRequestId, sequenceNo, createdAt, type } = event
      assert(
        remoteId === null || changeRequestId === remoteId,
        `all events related to a non-local change request must have changeRequestId=${remoteId} but it is missing from event seqNo=${sequenceNo}, time=${createdAt}, type=${type}`,
      )
    }
    this.writes.push(async tx => {
      const saved = await tx.dispatch(saveChangeRequest(request))
      this.addSuccessAction(updateChangeRequestInStore(saved))
    })
  }

  /**
   * Changes header fields. `fields` has the new values by their paths, such as "driver.firstName".
   */
  editHeaderFields(
    date: string,
    fields: Readonly<Record<string, unknown>>,
    originUserInstanceId: string | null = null,
  ) {
    const logType = Model.getType(this.getDailyLogForDate(date))
    const edits = Object.entries(fields).map(([path, value]) => {
      const isInHeader = DailyLog.headerFields.has(path.split('.')[0])
      const field = isInHeader && toSerializedPath(logType, path)
      assert(field, `there is no header field=${path}`)
      return new HeaderFieldEdit({ field, value })
    })
    if (edits.length === 0) return undefined
    logger.debug(
      `editing headers for date=${date}, fields=${edits.map(edit => edit.field).join(', ')}`,
    )
    const { EditHeaderFields } = DailyLogEvents
    const payload = new EditHeaderFields.Payload({ originUserInstanceId, fields: edits })
    return this.addDailyLogEvent(new EditHeaderFields({ date, payload }))
  }

  /**
   * Returns the ID of the chosen vehicle's entry in the log. A new entry is added for a vehicle
   * from a search, for one from another log, and with `forceNew` even for one from this log.
   */
  getOrCreateVehicleInstanceId(
    date: string,
    vehicleType: VehicleType | null | undefined,
    vehicle: SelectedVehicle | null | undefined,
    forceNew = true,
  ): string {
    assert(date, 'Must provide a date for getOrCreateVehicleInstanceId()')
    assert(
      vehicle && vehicleType,
      'no vehicle or vehicle type is provided for getOrCreateVehicleInstanceId()',
    )
    const choice = describeVehicleChoice(vehicleType, vehicle, forceNew)
    assert(
      choice,
      `failed to create a vehicle instance on ${date} from a vehicle of type ${vehicleType}`,
    )
    const { identity, mayReuse } = choice
    const log = this.getDailyLogForDate(date)
    const existing = mayReuse ? log.getVehicleByInstanceId(vehicle.instanceId) : undefined
    const instanceId = existing?.instanceId ?? this.getNextVehicleInstanceId(date)
    if (!existing) {
      const { AddVehicle } = DailyLogEvents
      const payload = new AddVehicle.Payload({ instanceId, ...identity })
      this.addDailyLogEvent(new AddVehicle({ date, payload }))
    }
    const { vehiclePowerUnitNumber, vehicleRemoteId } = identity
    logger.debug(
      `getOrCreateVehicleInstanceId: vehicle ${vehiclePowerUnitNumber} remote id ${vehicleRemoteId} type ${vehicleType} is ${existing ? 'already in' : 'added to'} the daily log on ${date} with instance id ${instanceId}`,
    )
    return instanceId
  }

  /**
   * Returns the ID of the vehicle's entry. A vehicle that only a later log has gets its own entry
   * in this one.
   */
  private findVehicleInstanceId(date: string, instanceId: string | null) {
    const owner = this.dailyLogs.find(log => log.getVehicleByInstanceId(instanceId))
    if (!owner || owner.date <= date) return instanceId
    const vehicle = owner.getVehicleByInstanceId(instanceId)
    return this.getOrCreateVehicleInstanceId(date, SelectedVehicleTypes.DailyLog, vehicle)
  }

  private getNextInstanceId(date: string, items: readonly { instanceId: string | null }[]) {
    // The backend's log of this day isn't known yet. Its IDs count from 1, so a large number is
    // free.
    if (isAwaited(this.state.dailyLogs.awaitedDays, date))
      return `${date}:${Date.now() + this.maxSequenceNo}`
    const count = items.filter(item => item.instanceId?.startsWith(`${date}:`)).length
    return `${date}:${count + 1}`
  }

  /** Writes the rows of everything that was added. */
  async save() {
    for (const write of this.writes) await this.tx.dispatch(write)
  }
}
