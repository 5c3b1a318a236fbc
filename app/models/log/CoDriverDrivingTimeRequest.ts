import { Model, Types } from '../RecordBase'

/** Asks the back-end to hand a stretch of driving to the co-driver. */
export class CoDriverDrivingTimeRequest extends Model.createType({
  name: 'CoDriverDrivingTimeRequest',
  snakeCase: true,
  fields: {
    coDriverRemoteId: Types.STR({ serializedName: 'co_driver_id' }),
    sourceSequenceNo: Types.INT(),
    /** The lock that keeps the stretch from being edited meanwhile. */
    lockInstanceId: Types.STR(),
    drivingEventSequenceNo: Types.INT(),
    startTime: Types.DATETIME(),
    endTime: Types.DATETIME(),
    requestComment: Types.STR({ serializedName: 'comment' }),
  },
}) {
  toBackend() {
    return Model.serialize(this)
  }
}
