import { pick } from 'app/core/pick'
import { Types, type Values } from '../RecordBase'

/** What decides a driver's rules: part of users, of a log's driver and of the values computed. */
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
