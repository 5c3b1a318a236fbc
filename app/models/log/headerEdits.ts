import { Model, Types } from '../RecordBase'
import { toPlain } from '../toPlain'
import { DailyLogCoDriver } from './DailyLogParts'

/** A new value for a field of a log's header, named by its path. */
export class HeaderFieldEdit extends Model.createType({
  name: 'HeaderFieldEdit',
  fields: {
    field: Types.STR({ required: true }),
    value: Types.OBJECT<unknown>({ serialize: toPlain }),
  },
  // A whole co-driver is a record here, as in the log.
  init: edit => {
    if (/^co_?driver$/i.test(edit.field) && edit.value && !Model.isInstance(edit.value)) {
      edit.value = Model.deserialize(edit.value, DailyLogCoDriver)
    }
  },
}) {}

export const headerEdits = {
  /** Who asked for them: an entry of the log's users. */
  originUserInstanceId: Types.STR(),
  fields: Types.LISTOF(HeaderFieldEdit),
}
