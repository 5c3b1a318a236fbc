import { Model, Types } from '../RecordBase'

/** Asks the backend to offer a stretch of driving to the co-driver. */
export class CoDriverDrivingTimeRequest extends Model.createType({
  name: 'CoDriverDrivingTimeRequest',
  snakeCase: true,
  fields: {
    coDriverRemoteId: Types.STR({ serializedName: 'co_driver_id' }),
    sourceSequenceNo: Types.INT(),
    /** The lock that prevents edits to the stretch until the co-driver has answered. */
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
