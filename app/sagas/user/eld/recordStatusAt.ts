import { SUT_PLACEHOLDER_EVENT_COMMENT, setDutyStatusAt } from 'app/actions/eld'
import type { Vehicle } from 'app/models/ModelRegistry'
import type { EldState } from 'app/reducers/eld'
import type { State } from 'app/types'
import { putUntilStored } from '../putUntilStored'
import { getLogForTime } from './getLogForTime'

/**
 * The truck's state and position at the time when a status starts. The status may be recorded much
 * later.
 */
export interface Moment {
  time: Temporal.Instant
  vehicle: Vehicle | null
  eld: EldState
}

export const takeMoment = ({ vehicle, eld }: State, time: Temporal.Instant): Moment => ({
  time,
  vehicle,
  eld,
})

/** Records a duty status. A placeholder leaves the driver's status as it is. */
export function* recordStatusAt(
  code: number,
  { time, vehicle, eld }: Moment,
  isPlaceholder = false,
) {
  const log = yield* getLogForTime(time)
  const annotation = isPlaceholder ? SUT_PLACEHOLDER_EVENT_COMMENT : null
  yield* putUntilStored(setDutyStatusAt(code, time, log, vehicle, eld, annotation))
}
