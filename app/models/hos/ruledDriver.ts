import { pick } from 'app/core/pick'
import { Types, type Values } from '../RecordBase'

/**
 * The settings that determine a driver's rules. Users, the driver of a log and calculated hours
 * have them, too.
 */
export const ruledDriverFields = {
  hosRulesMode: Types.STR(),
  vehicleType: Types.STR(),
  dutyCycleType: Types.STR(),
  exemptFromHosRules: Types.BOOL(),
  exUs30MinuteBreak: Types.BOOL(),
  exUs24HourCycleReset: Types.BOOL(),
  splitBerthEnabled: Types.BOOL(),
}

export type RuledDriver = Values<typeof ruledDriverFields>

const names = Object.keys(ruledDriverFields) as (keyof RuledDriver)[]

export function pickRuledDriver(driver: RuledDriver) {
  return pick(driver, names)
}
