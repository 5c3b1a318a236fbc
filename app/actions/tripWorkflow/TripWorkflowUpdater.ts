import { addToastNotificationOfType } from 'app/actions/notifications'
import { assert } from 'app/core/assert'
import type { StorageOperation, Transaction } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import type { ActionWith } from 'app/core/store'
import { type TripWorkflow, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { NotificationTypes } from 'app/models/notifications'
import { isOnTrip } from 'app/models/tripWorkflow/currentStep'
import { TripWorkflowState } from 'app/models/tripWorkflow/TripWorkflowState'
import { updateWorkflowProgress } from 'app/models/tripWorkflow/tripProgress'
import {
  TripWorkflowEventTypes,
  TripWorkflowStatus,
} from 'app/models/tripWorkflow/tripWorkflowConstants'
import {
  changeTripWorkflowEvent,
  deleteAllTripWorkflowEvents,
  saveTripWorkflow,
  saveTripWorkflowEvents,
} from 'app/services/localStorage/tripWorkflows'
import type { FunctionAction, State } from 'app/types'
import { buildTripWorkflowEvent, type NewTripEvent } from './buildTripWorkflowEvent'

const logger = getLogger('app.actions.tripWorkflow')

/**
 * Changes a trip within one transaction. `workflow` includes each change immediately. The rows are
 * written after the update function has finished.
 */
export class TripWorkflowUpdater {
  /** Assign another workflow to replace the one in the store. */
  workflow: TripWorkflow | null
  readonly successActions: unknown[] = []
  private readonly writes: StorageOperation<unknown>[] = []

  constructor(
    /** For reading, and for writing rows that aren't part of this workflow. */
    readonly tx: Transaction,
    /** The state when the transaction started. */
    readonly state: State,
    readonly initialWorkflow: TripWorkflow | null,
  ) {
    this.workflow = initialWorkflow
  }

  /**
   * Adds an action to dispatch once everything is committed and in the store, in the order of the
   * calls.
   */
  addSuccessAction<Payload>(action: ActionWith<Payload> | FunctionAction<unknown>) {
    this.successActions.push(action)
  }

  /**
   * Records what happened on the trip. An event that was built earlier must follow the latest one.
   */
  addTripEvent(values: TripWorkflowEvent | NewTripEvent): TripWorkflowEvent {
    const workflow = this.getWorkflow()
    const event =
      values instanceof TripWorkflowEvent
        ? values
        : buildTripWorkflowEvent(workflow, this.state, values)
    const { hash, parentHash, type } = event
    // Otherwise, the events in between would no longer count.
    assert(
      parentHash === workflow.localEventHash,
      `attempted to apply event=${hash} out of order, localEventHash=${workflow.localEventHash} and event.parentHash=${parentHash}`,
    )
    logger.debug(`adding event type=${type} hash=${hash} to workflow=${workflow.id}`)
    const state = workflow.state ?? TripWorkflowState.empty
    const { Accepted, Active, Completed } = TripWorkflowStatus
    const started = workflow.status === Accepted ? Active : workflow.status
    this.workflow = workflow
      .clone({
        localEventHash: hash,
        status: type === TripWorkflowEventTypes.TRIP_COMPLETED ? Completed : started,
      })
      // The tasks of a default workflow are independent of each other, so its events don't add up
      // to a progress.
      .withState(workflow.isDefault ? state.addEvents([event]) : state.commit(event))
    this.writes.push(saveTripWorkflowEvents([event]))
    return event
  }

  /**
   * Adds the backend's events after the last one that it was known to have. Events that the backend
   * doesn't have follow them, so that nothing the driver did gets lost.
   */
  mergeWithRemoteEvents(remoteEvents: readonly TripWorkflowEvent[], headHash: string | null) {
    const workflow = this.getWorkflow()
    if (headHash === null || headHash === workflow.remoteEventHash) return
    if (workflow.isDefault) {
      const known = new Set(remoteEvents.map(event => event.hash))
      this.keepUnsentEvents(
        headHash,
        workflow.unsentEvents.filter(event => !known.has(event.hash)),
      )
    } else {
      this.joinRemoteEvents(workflow, remoteEvents, headHash)
    }
  }

  /** Changes the properties of an event that hasn't been sent yet. */
  changeEvent(event: TripWorkflowEvent) {
    const workflow = this.getWorkflow()
    this.workflow = workflow.clone({ state: workflow.state!.addEvents([event]) })
    this.writes.push(changeTripWorkflowEvent(event))
  }

  /** Notes that the backend now has all events up to this one. */
  updateRemoteEventHash(hash: string) {
    const workflow = this.getWorkflow()
    if (workflow.isDefault) {
      const events = workflow.unsentEvents
      const sentCount = events.findIndex(event => event.hash === hash) + 1
      this.keepUnsentEvents(hash, events.slice(sentCount))
    } else {
      this.workflow = workflow.clone({ remoteEventHash: hash })
    }
  }

  /**
   * Cancels a trip that the office has taken away. A driver who is on this trip is notified,
   * perhaps while driving.
   */
  setStatusCanceled() {
    const workflow = this.getWorkflow()
    if (workflow.status === TripWorkflowStatus.Completed) {
      logger.debug(`workflow=${workflow.id} is already completed, it cannot be marked canceled`)
    } else {
      if (isOnTrip(workflow)) {
        this.addSuccessAction(addToastNotificationOfType(NotificationTypes.TripEnded))
      }
      this.workflow = workflow.clone({ status: TripWorkflowStatus.Canceled })
    }
  }

  /** Writes the rows of everything that has changed. */
  async save() {
    const { initialWorkflow, state, tx, workflow } = this
    if (workflow && workflow !== initialWorkflow) {
      // An invalid plan throws here, before anything is stored.
      this.workflow = updateWorkflowProgress(workflow)
      const stored = [initialWorkflow, ...state.tripWorkflow.tripQueue].find(
        known => known?.id === workflow.id,
      )
      await tx.dispatch(saveTripWorkflow(workflow, stored ?? undefined))
    }
    for (const write of this.writes) await tx.dispatch(write)
  }

  private joinRemoteEvents(
    workflow: TripWorkflow,
    remoteEvents: readonly TripWorkflowEvent[],
    headHash: string,
  ) {
    const { localEventHash, hasUnsentEvents } = workflow
    const state = workflow.state ?? TripWorkflowState.empty
    // The event was sent from this phone, but the response was lost.
    if (hasUnsentEvents && state.events.has(headHash)) {
      this.workflow = workflow.clone({ remoteEventHash: headHash })
      return
    }
    const added = remoteEvents
      .filter(event => !state.events.has(event.hash))
      .map(event => event.clone({ tripWorkflowId: workflow.id }))
    this.writes.push(saveTripWorkflowEvents(added))
    this.workflow = workflow
      .clone({ remoteEventHash: headHash, localEventHash: headHash })
      .withState(state.addEvents(added).checkout(headHash))
    if (hasUnsentEvents) {
      this.addTripEvent({ type: TripWorkflowEventTypes.MERGE_EVENTS, mergeHash: localEventHash })
    }
  }

  /**
   * Keeps only the unsent events of a default workflow. Its events are independent, so the others
   * aren't needed.
   */
  private keepUnsentEvents(
    remoteEventHash: string,
    [first, ...others]: readonly TripWorkflowEvent[],
  ) {
    const workflow = this.getWorkflow()
    const events = first ? [first.clone({ parentHash: remoteEventHash }), ...others] : []
    this.workflow = workflow.clone({
      remoteEventHash,
      localEventHash: events.at(-1)?.hash ?? remoteEventHash,
      state: TripWorkflowState.empty.addEvents(events),
    })
    this.writes.push(deleteAllTripWorkflowEvents(workflow.id!), saveTripWorkflowEvents(events))
  }

  private getWorkflow() {
    assert(this.workflow, 'no active workflow')
    return this.workflow
  }
}
