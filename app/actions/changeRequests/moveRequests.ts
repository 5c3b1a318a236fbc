import type { StorageOperation } from 'app/core/database'
import { type ChangeRequest, ChangeRequests } from 'app/models/ModelRegistry'
import {
  deleteChangeRequest,
  getPendingChangeRequests,
  saveChangeRequest,
} from 'app/services/localStorage/changeRequests'
import { getSequenceNos } from './answerAssignment'

const { AssignEldEvents, AssignLocalEldEvents, AssignUnidentifiedEldEvents, EditEldEvent } =
  ChangeRequests

/** Those that wait for the driver's answer and have written ELD events after the given one. */
export const getRequestsSince =
  (userId: number, eldSequenceNo: number): StorageOperation<ChangeRequest[]> =>
  async tx => {
    const pending = await tx.dispatch(getPendingChangeRequests(userId, false))
    return pending.filter(request => getEventNos(request).some(no => no > eldSequenceNo))
  }

/** Lets requests follow their ELD events, which have got other numbers. */
export const moveRequests =
  (requests: readonly ChangeRequest[], moveNo: (no: number) => number): StorageOperation<void> =>
  async tx => {
    for (const request of requests) {
      await tx.dispatch(deleteChangeRequest(request))
      await tx.dispatch(saveChangeRequest(moveRequest(request, moveNo).clone({ id: null })))
    }
  }

function getEventNos(request: ChangeRequest): readonly number[] {
  if (request instanceof EditEldEvent) return [request.payload.eldEvent?.sequenceNo ?? 0]
  const isAssignment = isUnidentifiedDriving(request) || request instanceof AssignEldEvents
  return isAssignment ? getSequenceNos(request).map(no => no ?? 0) : []
}

function moveRequest(request: ChangeRequest, moveNo: (no: number) => number): ChangeRequest {
  if (isUnidentifiedDriving(request)) {
    const eldEventSeqNos = request.payload.eldEventSeqNos?.map(moveNo)
    return request.clone({ payload: request.payload.clone({ eldEventSeqNos }) })
  }
  if (request instanceof AssignEldEvents) {
    const eldEvents = request.payload.eldEvents.map(event =>
      event.clone({ sequenceNo: event.sequenceNo && moveNo(event.sequenceNo) }),
    )
    return request.clone({ payload: request.payload.clone({ eldEvents }) })
  }
  if (!(request instanceof EditEldEvent)) return request
  const { eldEvent, sourceEventSeqNo } = request.payload
  const payload = request.payload.clone({
    sourceEventSeqNo: sourceEventSeqNo && moveNo(sourceEventSeqNo),
    eldEvent: eldEvent?.clone({
      sequenceNo: eldEvent.sequenceNo && moveNo(eldEvent.sequenceNo),
      sourceSequenceNo: eldEvent.sourceSequenceNo && moveNo(eldEvent.sourceSequenceNo),
    }),
  })
  return request.clone({ payload })
}

const isUnidentifiedDriving = (request: ChangeRequest) =>
  request instanceof AssignLocalEldEvents || request instanceof AssignUnidentifiedEldEvents
