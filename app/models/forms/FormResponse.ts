import { Model, Types } from '../RecordBase'
import { toPlain } from '../toPlain'

/** The answer to one field of a form. */
export class FormResponse extends Model.createType({
  name: 'FormResponse',
  snakeCase: true,
  fields: {
    /** A field type of the form. */
    type: Types.STR({ required: true }),
    name: Types.STR({ required: true }),
    value: Types.OBJECT<unknown>({ serialize: toPlain }),
    /** With what the field began. */
    defaultValue: Types.OBJECT<unknown>({ serialize: toPlain }),
    timestamp: Types.DATETIME({ serializedName: 'created_at' }),
    /** The driver left the default value. */
    pristine: Types.BOOL(),
  },
}) {}
