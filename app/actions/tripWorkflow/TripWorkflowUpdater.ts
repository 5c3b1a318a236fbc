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
 * Changes a trip within one transaction. Each change counts at once for `workflow`; the rows are
 * written when the update function has ended.
 */
export class TripWorkflowUpdater {
  /** Another workflow that is put here takes the place of the one in the store. */
  workflow: TripWorkflow | null
  readonly successActions: unknown[] = []
  private readonly writes: StorageOperation<unknown>[] = []

  constructor(
    /** For rows that are not this workflow's, and for reading. */
    readonly tx: Transaction,
    /** As it was when the transaction began. */
    readonly state: State,
    readonly initialWorkflow: TripWorkflow | null,
  ) {
    this.workflow = initialWorkflow
  }

  /** Dispatched in the order of the calls, once everything is committed and in the store. */
  addSuccessAction<Payload>(action: ActionWith<Payload> | FunctionAction<unknown>) {
    this.successActions.push(action)
  }

  /** Records what happened on the trip; an event that was built before must follow the last one. */
  addTripEvent(values: TripWorkflowEvent | NewTripEvent): TripWorkflowEvent {
    const workflow = this.getWorkflow()
    const event =
      values instanceof TripWorkflowEvent
        ? values
        : buildTripWorkflowEvent(workflow, this.state, values)
    const { hash, parentHash, type } = event
    // What came in between would no longer count.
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
      // The tasks of a default workflow stand for themselves, so that its events amount to nothing.
      .withState(workflow.isDefault ? state.addEvents([event]) : state.commit(event))
    this.writes.push(saveTripWorkflowEvents([event]))
    return event
  }

  /**
   * Takes in the back-end's events after the last one that it was known to have. What the back-end
   * lacks follows them: nothing that the driver did gets lost.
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

  /** Gives an event that isn't sent yet other properties. */
  changeEvent(event: TripWorkflowEvent) {
    const workflow = this.getWorkflow()
    this.workflow = workflow.clone({ state: workflow.state!.addEvents([event]) })
    this.writes.push(changeTripWorkflowEvent(event))
  }

  /** The back-end has all events up to this one now. */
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

  /** For a trip that the office has taken away. A driver who is on it hears so, maybe on the road. */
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

  /** Writes the rows of everything that was changed. */
  async save() {
    const { initialWorkflow, state, tx, workflow } = this
    if (workflow && workflow !== initialWorkflow) {
      // A plan that makes no sense fails here, before anything is stored.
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
    // It was sent from here, but the answer got lost.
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

  /** Nobody needs the other events of a default workflow: they stand for themselves. */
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
