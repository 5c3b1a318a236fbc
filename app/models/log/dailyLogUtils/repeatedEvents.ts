import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'

/**
 * Returns the event that a sequence number refers to now. An unchanged event may have been recorded
 * again, so that it stays after the edit of another event at the same time.
 */
export function findRepeatedEvent(log: DailyLog, sequenceNo: number | null | undefined) {
  let event = log.getEldEventBySequenceNo(sequenceNo)
  while (event && !event.isActiveForDriver) {
    const replaced: ELDEvent = event
    event = log.eldEvents.find(other => isRepeat(other, replaced))
  }
  return event
}

function isRepeat(event: ELDEvent, replaced: ELDEvent) {
  const { eventRecordStatus, sequenceNo, sourceSequenceNo } = event
  return (
    sourceSequenceNo !== null &&
    sourceSequenceNo === replaced.sequenceNo &&
    sequenceNo! > sourceSequenceNo &&
    event.equals(replaced.clone({ eventRecordStatus, sequenceNo, sourceSequenceNo }))
  )
}
