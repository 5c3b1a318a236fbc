import { pick } from 'app/core/pick'
import { Model, Types } from '../RecordBase'
import { recordEquals } from '../recordEquals'

/** What was broken, and the rules that were in force: all but how it goes on. */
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
  /** Absent while it lasts. */
  endTime: Types.DATETIME(),
  /** The ELD event it is tied to. */
  eldEventSeqNo: Types.INT(),
}

/** An hours-of-service violation or warning, or an issue of form and manner. */
export class Violation extends Model.createType({
  name: 'Violation',
  snakeCase: true,
  fields: { ...violationFields, isCleared: Types.BOOL() },
}) {
  /** The same violation, whether or not it has ended since. */
  matches(other: Violation) {
    return (
      matchedFields.every(name => recordEquals(this[name], other[name])) &&
      (this.endTime === null || recordEquals(this.endTime, other.endTime))
    )
  }

  /** The values that record this violation in a log. */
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
