import { Model, Types } from '../RecordBase'
import { toPlain } from '../toPlain'

/** The answer to one field of a form. */
export class FormResponse extends Model.createType({
  name: 'FormResponse',
  snakeCase: true,
  fields: {
    /** The type of the field, see `coerce`. */
    type: Types.STR({ required: true }),
    name: Types.STR({ required: true }),
    value: Types.OBJECT<unknown>({ serialize: toPlain }),
    /** The field's initial value. */
    defaultValue: Types.OBJECT<unknown>({ serialize: toPlain }),
    timestamp: Types.DATETIME({ serializedName: 'created_at' }),
    /** The driver kept the default value. */
    pristine: Types.BOOL(),
  },
}) {}
