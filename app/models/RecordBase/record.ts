import { type Codec, isSameValue, readValue, writeValue } from './codecs'
import type { AnyField, Field, FieldOptions } from './Types'

/** Carries a record class's description. */
export const TYPE = Symbol('record type')

export type Fields = Record<string, AnyField>

export type Values<F extends Fields> = {
  readonly [K in keyof F]: F[K] extends Field<infer T> ? T : never
}

type RequiredNames<F extends Fields> = {
  [K in keyof F]: F[K] extends { options: { required: true } } ? K : never
}[keyof F]

/** What a new record is made from: its required fields, and any of the others. */
export type NewValues<F extends Fields> = [RequiredNames<F>] extends [never]
  ? [values?: Partial<Values<F>>]
  : [values: Partial<Values<F>> & Pick<Values<F>, RequiredNames<F>>]

export interface RecordMethods<F extends Fields> {
  /** A record with the changes; the same one when nothing differs. */
  clone(changes: Partial<Values<F>>): this
  /** Compares values; what is kept in memory only takes no part. */
  equals(other: unknown): boolean
}

/** A record as far as every type shares it. */
export interface AnyRecord {
  clone(changes: object): this
  equals(other: unknown): boolean
}

export interface RecordClass {
  new (...values: never): AnyRecord
  readonly [TYPE]: RecordType
}

export interface FieldType {
  readonly name: string
  readonly serializedName: string
  readonly columnName: string
  readonly codec: Codec
  readonly options: FieldOptions<unknown>
  readonly isTransient: boolean
  readonly list: boolean
  readonly modelType?: RecordClass
}

export interface RecordType {
  readonly name: string
  readonly fields: Readonly<Record<string, FieldType>>
  readonly list: readonly FieldType[]
  readonly tableName?: string
  readonly snakeCase: boolean
  readonly columnNames: readonly string[]
  readonly primaryKeys: readonly string[]
  /** The value of a field as its database column holds it. */
  serializeColumn(name: string, record: object): string | number | null
  readonly init?: (values: object) => void
  /** The field whose value chooses the subtype. */
  readonly polymorphicOn?: string
  subtypes: ReadonlyMap<unknown, RecordClass>
}

export type Row = Readonly<Record<string, unknown>>
type ReadField = (field: FieldType, source: Row, type: RecordType) => unknown

export interface TypeOptions {
  name: string
  fields: Fields
  tableName?: string
  /** Makes "first_name" the serialised name of `firstName`, unless the field names its own. */
  snakeCase?: boolean
  init?: (values: never) => void
  polymorphicOn?: string
}

export function describe({
  name,
  fields,
  tableName,
  snakeCase = false,
  init,
  polymorphicOn,
}: TypeOptions): RecordType {
  const list = Object.entries(fields).map(([fieldName, field]): FieldType => {
    const { codec, isTransient = false, isList = false, modelType } = field
    const options: FieldOptions<unknown> = field.options
    return {
      name: fieldName,
      serializedName: options.serializedName ?? (snakeCase ? toSnakeCase(fieldName) : fieldName),
      columnName: options.columnName ?? fieldName,
      codec,
      options,
      isTransient,
      list: isList,
      // Looked up when asked for: the type may be declared later.
      get modelType() {
        return modelType?.()
      },
    }
  })
  const byName = Object.fromEntries(list.map(field => [field.name, field]))
  const stored = list.filter(field => !field.isTransient)
  return {
    name,
    fields: byName,
    list,
    tableName,
    snakeCase,
    columnNames: stored.map(field => field.columnName),
    primaryKeys: Object.keys(fields).filter(key => fields[key].isPrimaryKey),
    serializeColumn: (fieldName, record) =>
      toColumn(byName[fieldName], record[fieldName as keyof typeof record]),
    init: init as RecordType['init'],
    polymorphicOn,
    subtypes: new Map(),
  }
}

export class BaseRecord {
  static readonly [TYPE]: RecordType

  constructor(source: Row = {}, read: ReadField = readGiven) {
    const type = new.target[TYPE]
    const values = this as Record<string, unknown>
    for (const field of type.list) values[field.name] = read(field, source, type)
    type.init?.(values)
    Object.freeze(this)
  }

  clone(changes: Row): this {
    const values: Record<string, unknown> = { ...(this as Row) }
    let differs = false
    for (const name in changes) {
      if (changes[name] === undefined || changes[name] === values[name]) continue
      values[name] = changes[name]
      differs = true
    }
    return differs ? new (this.constructor as new (source: Row) => this)(values) : this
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
  const values = record as unknown as Row
  const data: Record<string, unknown> = {}
  for (const field of typeOf(record).list) {
    if (!field.isTransient) data[field.serializedName] = toData(field, values[field.name])
  }
  return data
}

export function deserialize(data: Row, type: RecordClass): AnyRecord {
  return read(type, data, readSerialized)
}

export function fromRow(row: Row, type: RecordClass): AnyRecord {
  return read(type, row, readColumn)
}

/** The values of the fields that have a name in the back-end's data. */
export function backendValues(data: Row, { [TYPE]: type }: RecordClass): Record<string, unknown> {
  const shared = type.list.filter(field => field.options.backendName)
  return Object.fromEntries(
    shared.map(field => [field.name, fromData(field, data[field.options.backendName!], type)]),
  )
}

/** Turns a dotted path of serialised keys into one of field names. */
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

export function recordCodec(type: () => RecordClass): Codec {
  return {
    write: serialize,
    read: (data: Row) => deserialize(data, type()),
    writeColumn: JSON.stringify,
    readColumn: JSON.parse,
    equals: (a: AnyRecord, b: AnyRecord) => a.equals(b),
  }
}

function read(type: RecordClass, source: Row, readField: ReadField): AnyRecord {
  const { polymorphicOn, fields, subtypes } = type[TYPE]
  const subtype =
    polymorphicOn && subtypes.get(readField(fields[polymorphicOn], source, type[TYPE]))
  const Chosen = (subtype || type) as unknown as new (source: Row, read: ReadField) => AnyRecord
  return new Chosen(source, readField)
}

function readGiven(field: FieldType, values: Row, type: RecordType) {
  const value = values[field.name]
  return value === undefined ? defaultOf(field, type) : value
}

function readSerialized(field: FieldType, data: Row, type: RecordType) {
  return field.isTransient
    ? defaultOf(field, type)
    : fromData(field, data[field.serializedName], type)
}

function readColumn(field: FieldType, row: Row, type: RecordType) {
  if (field.isTransient) return defaultOf(field, type)
  const column = row[field.columnName]
  const { readColumn } = field.codec
  const isPresent = column !== null && column !== undefined
  return fromData(field, isPresent && readColumn ? readColumn(column as never) : column, type)
}

function fromData(field: FieldType, data: unknown, type: RecordType) {
  const { deserialize } = field.options
  const value = deserialize ? deserialize(data) : readValue(field.codec, data)
  return value ?? defaultOf(field, type)
}

function toData(field: FieldType, value: unknown) {
  const { serialize } = field.options
  return serialize ? serialize(value) : writeValue(field.codec, value)
}

function toColumn(field: FieldType, value: unknown) {
  const data = toData(field, value)
  if (data === null || data === undefined) return null
  const { writeColumn } = field.codec
  return (writeColumn ? writeColumn(data as never) : data) as string | number
}

function defaultOf({ name, options }: FieldType, type: RecordType) {
  if (options.required) throw new Error(`${type.name}.${name} is missing`)
  const value = options.default
  return typeof value === 'function' ? value() : (value ?? null)
}

function toSnakeCase(name: string) {
  return name.replace(/[A-Z]+|\d+/g, part => `_${part.toLowerCase()}`)
}
