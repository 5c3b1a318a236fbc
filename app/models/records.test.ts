/*
 * Saves and reads a generated record of each registered model, so a newly registered model is
 * covered without a test of its own. The cases come from the registry, `fill` builds a record from
 * the field definitions, and the test sends it through JSON and, for models with a table, through
 * a database row.
 */
import { expect, test } from 'vitest'
import * as ModelRegistry from './ModelRegistry'
import { type AnyRecord, Model, type RecordType, type Row } from './RecordBase'
import {
  boolean,
  date,
  instant,
  integer,
  number,
  numberOrText,
  plainObject,
  scalar,
  text,
  timeOfDay,
  timeZone,
} from './RecordBase/codecs'

type Type = new (values: never) => AnyRecord

const types = Object.values(ModelRegistry).filter(
  (entry): entry is Type & typeof entry => typeof entry === 'function' && 'fields' in entry,
)

const cases = types.flatMap(Family => {
  // A model with subtypes is tested through them instead of by itself. `Family` remains the class
  // that reads the data.
  const kinds = [...Model.getType(Family).subtypes.values()]
  return (kinds.length ? kinds : [Family]).map(Type => ({
    name: Model.getType(Type).name,
    Type,
    Family,
  }))
})

test.each(cases)(
  '$name keeps its values and type when it is saved and read',
  ({ Type, Family }) => {
    const record = fill(Type)
    const type = Model.getType(Type)

    const data = JSON.parse(JSON.stringify(Model.serialize(record)))
    // Reading goes through the family, so the data itself must lead back to the right subclass.
    const copy = Model.deserialize(data, Family)
    expect(copy).toBeInstanceOf(Type)
    expect(copy).toEqual(record)
    expect(record.equals(copy)).toBe(true)

    // Models without a table exist only as serialized data, so the row check doesn't apply.
    if (!type.tableName) return
    const row = Object.fromEntries(
      Object.values(type.fields)
        .filter(field => !field.isTransient)
        .map(field => [field.columnName, type.serializeColumn(field.name, record)]),
    )
    const { fromRow } = Family as unknown as { fromRow(row: Row): AnyRecord }
    expect(fromRow.call(Family, row)).toBeInstanceOf(Type)
    expect(fromRow.call(Family, row)).toEqual(record)
  },
)

/** Creates a record with a different value in every field, so that mixed-up fields are noticed. */
function fill(Type: Type): AnyRecord {
  const type = Model.getType(Type)
  // The default applies if there are no subtypes; otherwise the first one stands in for the
  // family.
  const [Subtype = Type] = type.subtypes.values()
  if (Subtype !== Type) return fill(Subtype)
  const values = type.list
    .filter(field => !field.isTransient && !isChooser(Type, field))
    .map((field, index) => [field.name, makeValue(field, index + 1)])
  return new Type(Object.fromEntries(values) as never)
}

/**
 * Tells whether the field selects the subclass within a family that this type extends. `fill`
 * leaves it out, since an invented text such as `name 3` would name no subclass.
 */
function isChooser(Type: Type, field: RecordType['list'][number]) {
  return types.some(Family => {
    const { polymorphicOn } = Model.getType(Family)
    return polymorphicOn === field.name && Type.prototype instanceof Family
  })
}

function makeValue(field: RecordType['list'][number], index: number) {
  const { codec, modelType, list, name, options } = field
  // Nested models are filled recursively, so a model that contains itself would never finish.
  if (modelType) return list ? [fill(modelType)] : fill(modelType)
  if (list) return [codec.accepts!([index]) ? index : `${name} ${index}`]
  // This must come before the text codecs: `Number` would turn a text such as `name 3` into NaN.
  if (options.deserialize === Number) return index
  if ([scalar, text, numberOrText].includes(codec)) return `${name} ${index}`
  // Index 1 gives 1970-01-02, so each index has its own day.
  if (codec === date) return new Date(86_400_000 * index).toISOString().slice(0, 10)
  if (codec === timeZone) return 'Pacific/Auckland'
  if (codec === timeOfDay) return '04:30:00'
  if (codec === number || codec === integer) return index
  if (codec === boolean) return index % 2 === 0
  if (codec === instant) return Temporal.Instant.fromEpochMilliseconds(index)
  if (codec === plainObject) return { [name]: [index] }
  return undefined
}
