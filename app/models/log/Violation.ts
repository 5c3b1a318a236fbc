import { pick } from 'app/core/pick'
import { Model, Types } from '../RecordBase'
import { recordEquals } from '../recordEquals'

/**
 * Which rule was broken, and the rule set in force. These values are stored when the violation is
 * recorded.
 */
export const violationFields = {
  instanceId: Types.STR({ required: true }),
  type: Types.STR(),
  subtype: Types.STR(),
  hosRulesMode: Types.STR(),
  hosRulesRevision: Types.STR(),
  dutyCycleType: Types.STR(),
  vehicleType: Types.STR(),
  exUs30MinuteBreak: Types.BOOL(),
  exUs24HourCycleReset: Types.BOOL(),
  startTime: Types.DATETIME({ required: true }),
  /** Null while the violation continues. */
  endTime: Types.DATETIME(),
  /** The number of the ELD event that caused the violation. */
  eldEventSeqNo: Types.INT(),
}

/** An hours-of-service violation or warning, or missing data in a log ("form and manner"). */
export class Violation extends Model.createType({
  name: 'Violation',
  snakeCase: true,
  fields: { ...violationFields, isCleared: Types.BOOL() },
}) {
  /** Returns true if the other violation is the same one, even if it has ended since. */
  matches(other: Violation) {
    return (
      matchedFields.every(name => recordEquals(this[name], other[name])) &&
      (this.endTime === null || recordEquals(this.endTime, other.endTime))
    )
  }

  /** Returns the values to record this violation in a log. */
  toEventPayload() {
    return pick(this, eventFields)
  }

  toBackend() {
    return Model.serialize(this)
  }
}

type EventField = keyof typeof violationFields

const eventFields = Object.keys(violationFields) as EventField[]
const matchedFields = eventFields.filter(name => name !== 'instanceId' && name !== 'endTime')
