import { asText, type Codec, convert, isSameValue } from './codecs'
import {
  type Fields,
  type FieldType,
  type Reader,
  type RecordClass,
  type RecordType,
  type Row,
  type Source,
  TYPE,
} from './description'
import type { Field } from './Types'

export type Values<F extends Fields> = {
  readonly [K in keyof F]: F[K] extends Field<infer T> ? T : never
}

type RequiredNames<F extends Fields> = {
  [K in keyof F]: F[K] extends { options: { required: true } } ? K : never
}[keyof F]

/** The values for a new record: all required fields, and any of the others. */
export type NewValues<F extends Fields> = [RequiredNames<F>] extends [never]
  ? [values?: Partial<Values<F>>]
  : [values: Partial<Values<F>> & Pick<Values<F>, RequiredNames<F>>]

export interface RecordMethods<F extends Fields> {
  /** Returns a copy with the changes, or the same record if nothing differs. */
  clone(changes: Partial<Values<F>>): this
  /** Returns true if the types and all values are equal, except for transient fields. */
  equals(other: unknown): boolean
}

/** The methods that records of all types have. */
export interface AnyRecord {
  clone(changes: object): this
  equals(other: unknown): boolean
}

export class BaseRecord {
  static readonly [TYPE]: RecordType

  constructor(values: Row = {}, source: Source = 'values') {
    const type = new.target[TYPE]
    const record = copy(new.target.prototype, type.blank)
    fill(record, values, type.readers[source])
    // biome-ignore lint/correctness/noConstructorReturn: see `blank`
    return finish(record, type) as this
  }

  clone(changes: Row): this {
    const record = copy(Object.getPrototypeOf(this), this)
    let differs = false
    for (const name in changes) {
      const isChange = changes[name] !== undefined && changes[name] !== record[name]
      if (!isChange || !Object.hasOwn(record, name)) continue
      record[name] = changes[name]
      differs = true
    }
    return differs ? (finish(record, typeOf(this)) as this) : this
  }

  equals(other: unknown): boolean {
    if (other === this) return true
    const type = (this.constructor as typeof BaseRecord)[TYPE]
    if (!isRecord(other) || typeOf(other) !== type) return false
    const [a, b] = [this as unknown as Row, other as unknown as Row]
    return type.list.every(
      ({ name, codec, isTransient }) => isTransient || isSameValue(codec, a[name], b[name]),
    )
  }
}

export function isRecord(value: unknown): value is AnyRecord {
  return value instanceof BaseRecord
}

export function isRecordClass(value: unknown): value is RecordClass {
  return typeof value === 'function' && TYPE in value
}

export function typeOf(record: AnyRecord): RecordType {
  return (record.constructor as typeof BaseRecord)[TYPE]
}

export function serialize(record: AnyRecord): Record<string, unknown> {
  const data: Record<string, unknown> = {}
  for (const field of typeOf(record).list) {
    if (field.isTransient) continue
    data[field.serializedName] = convert(field.toData, (record as unknown as Row)[field.name])
  }
  return data
}

export function deserialize(data: Row, type: RecordClass): AnyRecord {
  // Otherwise, a number or text would become a record without any values.
  if (typeof data !== 'object') throw new Error(`${data} is no record`)
  return create(type, data, 'serialized')
}

/**
 * Reads as much of a damaged record as possible, and returns the serialized names of fields with
 * invalid data. These fields get their defaults, except that lists keep their valid items. The
 * record is null if the remaining data isn't enough for one.
 */
export function deserializePart(data: Row, type: RecordClass) {
  const values: Record<string, unknown> = {}
  const damaged: string[] = []
  for (const field of type[TYPE].list) {
    const { name, serializedName, list, complete } = field
    const value = data[serializedName]
    // Null isn't damage if the field's default is null or an empty text.
    const isOptional = !complete && (type[TYPE].blank[name] ?? '') === ''
    if (value === undefined || (value === null && isOptional)) continue
    if (value !== null) values[name] = convertChecked(field, value)
    if (values[name] !== undefined) continue
    damaged.push(serializedName)
    if (!list || !Array.isArray(value)) continue
    values[name] = value.flatMap(item => convertChecked(field, [item]) ?? [])
  }
  try {
    return { record: create(type, values, 'values'), damaged }
  } catch {
    return { record: null, damaged }
  }
}

export function fromRow(source: Row, type: RecordClass): AnyRecord {
  return create(type, source, 'row')
}

/** Reads the values of all fields with a `backendName` from the backend's data. */
export function backendValues(data: Row, { [TYPE]: type }: RecordClass): Record<string, unknown> {
  const readers = type.readers.backend
  const values = Object.fromEntries(readers.map(({ name }) => [name, type.blank[name]]))
  fill(values, data, readers)
  return values
}

/** Converts a dotted path of serialized names to one of field names. */
export function fieldPath(serializedPath: string, { [TYPE]: type }: RecordClass): string {
  let current: RecordType | undefined = type
  return serializedPath
    .split('.')
    .map(key => {
      const field: FieldType | undefined = current?.list.find(item => item.serializedName === key)
      current = field?.modelType?.[TYPE]
      return field?.name ?? key
    })
    .join('.')
}

/** Reads plain data as a value of the field. Returns undefined if it is invalid for the field. */
export function readValue(field: FieldType, data: unknown): unknown {
  return convertChecked(field, data) ?? undefined
}

function convertChecked({ codec, fromData }: FieldType, data: unknown): unknown {
  if (isRecord(data)) return data
  if (codec.accepts && !codec.accepts(data)) return undefined
  try {
    return convert(fromData, data)
  } catch {
    return undefined
  }
}

export function recordCodec(type: () => RecordClass): Codec {
  return {
    accepts: data => typeof data === 'object' && data !== null && !Array.isArray(data),
    write: serialize,
    read: (data: Row) => deserialize(data, type()),
    ...asText,
    equals: (a: AnyRecord, b: AnyRecord) => a.equals(b),
  }
}

/** Creates a record of the subtype that its data selects. */
function create(type: RecordClass, data: Row, source: Source): AnyRecord {
  const { polymorphicOn, subtypes, readers } = type[TYPE]
  const chooser = polymorphicOn && readers[source].find(reader => reader.name === polymorphicOn)
  const Chosen = (chooser && subtypes.get(data[chooser.key])) || type
  return new (Chosen as unknown as typeof BaseRecord)(data, source)
}

function fill(record: Record<string, unknown>, values: Row, readers: readonly Reader[]) {
  for (const { name, key, conversion, complete } of readers) {
    const value = convert(conversion, values[key])
    if (value !== null) record[name] = value
    else if (complete) record[name] = complete()
  }
}

function copy(prototype: object, record: object): Record<string, unknown> {
  return { __proto__: prototype, ...record }
}

function finish(record: object, type: RecordType) {
  type.init?.(record)
  return Object.freeze(record)
}
