import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { EventCode } from 'app/models/log/eldEventCodes'

/** A code of an ELD event, or an empty string if none applies. */
export type Code = number | ''

const { OffDuty, SleeperBerth, Driving, OnDuty } = EventCode.DutyStatusChange
const { Normal, APU, YardMoves } = EventCode.UseTypeChange

const codes: Record<string, number> = {
  [DutyStatus.OffDuty]: OffDuty,
  [DutyStatus.SleeperBerth]: SleeperBerth,
  [DutyStatus.Driving]: Driving,
  [DutyStatus.OnDuty]: OnDuty,
  [DutyStatus.PersonalConveyance]: OffDuty,
  [DutyStatus.YardMove]: OnDuty,
}

/** Returns the duty status that the driver sees. */
export function mapDutyStatus(code: Code | null, useType: Code | null = Normal): DutyStatus {
  switch (code) {
    case '':
      return DutyStatus.Invalid
    case SleeperBerth:
      return DutyStatus.SleeperBerth
    case Driving:
      if (useType === APU) return DutyStatus.PersonalConveyance
      return useType === YardMoves ? DutyStatus.YardMove : DutyStatus.Driving
    case OnDuty:
      return useType === YardMoves ? DutyStatus.YardMove : DutyStatus.OnDuty
    default:
      return useType === APU ? DutyStatus.PersonalConveyance : DutyStatus.OffDuty
  }
}

/** Returns the ELD's code for a duty status that the driver sees. */
export const getDutyStatusCode = (dutyStatus: DutyStatus) => codes[dutyStatus]
