import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'

/**
 * The event that the number stands for now: one may have been recorded anew, unchanged, to stay
 * behind the edit of another that has its time.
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
