import { getLogger } from 'app/core/logging'
import { Model, mapTable, Types } from '../RecordBase'
import { readPlan } from './readPlan'
import { type BackendTripWorkflowConfig, TripWorkflowConfig } from './TripWorkflowConfig'
import { type BackendTripWorkflowEvent, TripWorkflowEvent } from './TripWorkflowEvent'
import type { TripWorkflowState } from './TripWorkflowState'
import type { TripProgress } from './tripProgress'
import { TripWorkflowStatus } from './tripWorkflowConstants'
import { TripStarted } from './tripWorkflowEventProperties'

const logger = getLogger('app.models.trips')

export class TripWorkflowDriver extends Model.createType({
  name: 'TripWorkflowDriver',
  fields: {
    remoteId: Types.STR({ backendName: 'id' }),
    firstName: Types.STR({ backendName: 'first_name' }),
    lastName: Types.STR({ backendName: 'last_name' }),
    email: Types.STR({ backendName: 'email' }),
    /** The status of the trip for this driver, such as "ACCEPTED". */
    status: Types.STR({ backendName: 'status' }),
  },
}) {
  static fromBackend({ status, driver }: BackendDriver) {
    return new TripWorkflowDriver(
      Model.valuesFromBackend({ ...driver, status }, TripWorkflowDriver),
    )
  }
}

/** A trip that the carrier dispatched, or the default workflow with the tasks outside of trips. */
export class TripWorkflow extends mapTable({
  name: 'TripWorkflow',
  tableName: 'tripWorkflow',
  fields: {
    id: Types.ID(),
    carrierId: Types.INT(),
    remoteId: Types.STR(),
    status: Types.STR({ required: true }),
    /** True for the workflow that is used while there is no active trip. */
    isDefault: Types.BOOL({ default: false }),
    shouldStartAt: Types.DATETIME(),
    /** The newest event on the backend and on the phone. If they differ, events wait for upload. */
    remoteEventHash: Types.STR(),
    localEventHash: Types.STR(),
    drivers: Types.LISTOF(TripWorkflowDriver),
    /** The current plan. */
    config: Types.MODEL(TripWorkflowConfig, { required: true }),
    /** The events and their outcome. Null unless the trip is in progress. */
    state: Types.TRANSIENT<TripWorkflowState>(),
    /** How far the driver has got, as calculated by `updateWorkflowProgress`. */
    progress: Types.TRANSIENT<TripProgress>(),
  },
}) {
  static fromBackend(workflow: BackendTripWorkflow) {
    const { remoteId, status, isDefault, shouldStartAt, drivers } = workflow
    return new TripWorkflow({
      remoteId,
      status,
      isDefault,
      shouldStartAt,
      drivers,
      remoteEventHash: workflow.headEventHash,
      config: workflow.activeConfig!,
    })
  }

  get hasUnsentEvents() {
    return this.localEventHash !== null && this.localEventHash !== this.remoteEventHash
  }

  /** The events that the backend doesn't have yet, each one after those that it follows. */
  get unsentEvents(): readonly TripWorkflowEvent[] {
    return this.state?.getEvents(this.localEventHash, this.remoteEventHash) ?? []
  }

  /**
   * True until the trip has ended and the backend has all its events. Then another trip can start.
   */
  get isInProgress() {
    return this.status === TripWorkflowStatus.Active || this.hasUnsentEvents
  }

  /** Returns the workflow with other events, and with the plan and the end that they contain. */
  withState(state: TripWorkflowState) {
    const { configEvent, completedAt } = state.outcome
    const isNewPlan = configEvent && configEvent.configVersion !== this.config.version
    return this.clone({
      state,
      config: isNewPlan ? TripStarted.fromProperties(configEvent.properties!).config : this.config,
      status: completedAt ? TripWorkflowStatus.Completed : this.status,
    })
  }
}

/** A workflow in the form that the backend sends it. Some fields can be missing. */
export class BackendTripWorkflow extends Model.createType({
  name: 'BackendTripWorkflow',
  snakeCase: true,
  fields: {
    remoteId: Types.STR({ serializedName: 'id', required: true }),
    status: Types.STR({ required: true }),
    isDefault: Types.BOOL({ default: false }),
    shouldStartAt: Types.DATETIME(),
    headEventHash: Types.STR(),
    drivers: Types.LISTOF(TripWorkflowDriver, {
      deserialize: (drivers: BackendDriver[]) => drivers.map(TripWorkflowDriver.fromBackend),
    }),
    /** A new plan that the driver's phone is asked to accept. */
    requestedConfig: Types.MODEL(TripWorkflowConfig, {
      deserialize: TripWorkflowConfig.fromBackend,
    }),
    activeConfig: Types.MODEL(TripWorkflowConfig),
    events: Types.LISTOF(TripWorkflowEvent, {
      deserialize: (events: BackendTripWorkflowEvent[]) =>
        events.map(TripWorkflowEvent.fromBackend),
    }),
  },
}) {
  static fromBackend(data: object) {
    const { active_config: plan, ...others } = data as BackendWorkflow
    const workflow = Model.deserialize(others, BackendTripWorkflow)
    if (!plan) return workflow
    const note = (fault: string) => logger.warn(`workflow=${workflow.remoteId}: ${fault}`)
    return workflow.clone({ activeConfig: readPlan(plan, note) })
  }
}

interface BackendWorkflow {
  active_config?: BackendTripWorkflowConfig | null
}

interface BackendDriver {
  status?: string | null
  driver: object
}
