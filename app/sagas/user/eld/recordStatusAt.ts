import { SUT_PLACEHOLDER_EVENT_COMMENT, setDutyStatusAt } from 'app/actions/eld'
import type { Vehicle } from 'app/models/ModelRegistry'
import type { EldState } from 'app/reducers/eld'
import type { State } from 'app/types'
import { retryUntilStored } from '../retryUntilStored'
import { getLogForTime } from './getLogForTime'

/**
 * The truck's state and position at the time when a status starts. The status may be recorded much
 * later.
 */
export interface RecordContext {
  time: Temporal.Instant
  vehicle: Vehicle | null
  eld: EldState
}

export const getRecordContext = (
  { vehicle, eld }: State,
  time: Temporal.Instant,
): RecordContext => ({
  time,
  vehicle,
  eld,
})

/** Records a duty status. A placeholder leaves the driver's status as it is. */
export function* recordStatusAt(
  code: number,
  { time, vehicle, eld }: RecordContext,
  isPlaceholder = false,
) {
  const log = yield* getLogForTime(time)
  const annotation = isPlaceholder ? SUT_PLACEHOLDER_EVENT_COMMENT : null
  yield* retryUntilStored(setDutyStatusAt(code, time, log, vehicle, eld, annotation))
}
