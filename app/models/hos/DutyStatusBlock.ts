import { Model, Types } from '../RecordBase'

/** A rest that may become part of a split break. Durations are in seconds. */
export class DutyStatusBlock extends Model.createType({
  name: 'DutyStatusBlock',
  snakeCase: true,
  fields: {
    /** When work went on after it, or now. */
    endedAt: Types.DATETIME({ required: true }),
    duration: Types.INT({ required: true }),
    drivingTimeAfter: Types.INT({ default: 0 }),
    onDutyTimeAfter: Types.INT({ default: 0 }),
    /** Driving over the limits, before or after, keeps it from becoming part of a split break. */
    hasViolationsAround: Types.BOOL({ default: false }),
  },
}) {}
