import { Model, Types } from '../RecordBase'

/** A rest that may become part of a split break. Durations are in seconds. */
export class DutyStatusBlock extends Model.createType({
  name: 'DutyStatusBlock',
  snakeCase: true,
  fields: {
    /** When the driver went back to work, or the current time if the rest continues. */
    endedAt: Types.DATETIME({ required: true }),
    duration: Types.INT({ required: true }),
    drivingTimeAfter: Types.INT({ default: 0 }),
    onDutyTimeAfter: Types.INT({ default: 0 }),
    /**
     * True if driving over the limits, before or after the rest, keeps it from becoming part of a
     * split break.
     */
    hasViolationsAround: Types.BOOL({ default: false }),
  },
}) {}
