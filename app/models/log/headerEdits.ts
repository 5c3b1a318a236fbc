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
  // If the whole co-driver is replaced, the value is a record, as in the log.
  init: edit => {
    if (/^co_?driver$/i.test(edit.field) && edit.value && !Model.isInstance(edit.value)) {
      edit.value = Model.deserialize(edit.value, DailyLogCoDriver)
    }
  },
}) {}

export const headerEdits = {
  /** The ID of the person who requested the edits, in the log's list of users. */
  originUserInstanceId: Types.STR(),
  fields: Types.LISTOF(HeaderFieldEdit),
}
