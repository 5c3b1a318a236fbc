import { assert } from 'app/core/assert'
import { type AnyRecord, Model, type RecordType } from './RecordBase'

/**
 * Converts a dotted path of field names to serialized names, or to undefined if it doesn't exist.
 */
export function toSerializedPath(type: RecordType, path: string): string | undefined {
  const [name, ...rest] = path.split('.')
  const field = Object.hasOwn(type.fields, name) ? type.fields[name] : undefined
  if (!field || rest.length === 0) return field?.serializedName
  if (!field.modelType || field.list) return undefined
  const restPath = toSerializedPath(Model.getType(field.modelType), rest.join('.'))
  return restPath && `${field.serializedName}.${restPath}`
}

/**
 * Returns the record with a new value at a dotted path of serialized names. Missing records on the
 * path are created. A value that is invalid for the field changes nothing.
 */
export function setSerializedField<T extends AnyRecord>(
  record: T,
  path: string,
  value: unknown,
): T {
  const [key, ...rest] = path.split('.')
  const { list, blank } = Model.getType(record)
  const field = list.find(item => item.serializedName === key)
  assert(field, `could not find field for serializedName=${key}`)
  const { name, modelType } = field
  const part = record[name as keyof T] ?? (modelType && new modelType({} as never))
  if (rest.length > 0) {
    assert(Model.isInstance(part), `could not find field for serializedName=${rest[0]}`)
    return record.clone({ [name]: setSerializedField(part, rest.join('.'), value) })
  }
  // Treat null like a missing value when a record is read: the field gets its default.
  if (value == null) return record.clone({ [name]: field.complete?.() ?? blank[name] })
  if (Model.isInstance(part) && !Model.isInstance(value)) {
    return record.clone({ [name]: setSerializedFields(part, value) })
  }
  return record.clone({ [name]: Model.readValue(field, value) })
}

/** Sets the fields of a nested record one by one, except those without a valid new value. */
const setSerializedFields = <T extends AnyRecord>(part: T, values: object) =>
  Object.entries(values)
    .filter(([key]) => Model.getType(part).list.some(field => field.serializedName === key))
    .reduce((changed, [key, value]) => setSerializedField(changed, key, value), part)
