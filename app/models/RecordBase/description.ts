import { type Codec, type Conversion, convert } from './codecs'
import type { AnyRecord } from './record'
import type { AnyField, FieldOptions } from './Types'

export type Fields = Record<string, AnyField>
export type Row = Readonly<Record<string, unknown>>

export interface TypeOptions {
  name: string
  fields: Fields
  tableName?: string
  /** Serializes `firstName` as "first_name", unless the field has a `serializedName`. */
  snakeCase?: boolean
  init?: (values: never) => void
  polymorphicOn?: string
}

/** The description of a record type. */
export interface RecordType {
  readonly name: string
  readonly fields: Readonly<Record<string, FieldType>>
  readonly list: readonly FieldType[]
  readonly tableName?: string
  readonly snakeCase: boolean
  readonly columnNames: readonly string[]
  readonly primaryKeys: readonly string[]
  /** Returns the value of a field in the form that its database column holds. */
  serializeColumn(name: string, record: object): string | number | null
  readonly init?: (values: object) => void
  /** The field whose value selects the subtype. */
  readonly polymorphicOn?: string
  subtypes: ReadonlyMap<unknown, RecordClass>
  /**
   * Every field with its default value. A new record starts as a copy of this, because filling a
   * copy is faster than adding properties one by one.
   */
  readonly blank: Row
  readonly readers: Readonly<Record<Source, readonly Reader[]>>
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
  // These never get null. They are left out if the value needs no conversion.
  readonly toData?: Conversion
  readonly fromData?: Conversion
  readonly fromColumn?: Conversion
  /** Returns a default for a missing value, or throws. Left out if the default is a fixed value. */
  readonly complete?: () => unknown
}

/** The property of a record class that holds its description. */
export const TYPE = Symbol('record type')

export interface RecordClass {
  new (values: never): AnyRecord
  readonly [TYPE]: RecordType
}

/** The forms of data that a record can be created from. */
export type Source = 'values' | 'serialized' | 'row' | 'backend'

/** How a field of a new record is read from a source. */
export interface Reader extends Pick<FieldType, 'name' | 'complete'> {
  readonly key: string
  readonly conversion?: Conversion
}

export function describe({ fields, snakeCase = false, ...type }: TypeOptions): RecordType {
  const list = Object.entries(fields).map(([name, field]) =>
    describeField(type.name, name, field, snakeCase),
  )
  const byName = Object.fromEntries(list.map(field => [field.name, field]))
  const stored = list.filter(field => !field.isTransient)
  const shared = list.filter(field => field.options.backendName)
  return {
    ...type,
    init: type.init as RecordType['init'],
    snakeCase,
    fields: byName,
    list,
    columnNames: stored.map(field => field.columnName),
    primaryKeys: Object.keys(fields).filter(name => fields[name].isPrimaryKey),
    serializeColumn(name, record) {
      const { toData, codec } = byName[name]
      const data = convert(toData, (record as Row)[name])
      return convert(codec.writeColumn, data) as string | number | null
    },
    subtypes: new Map(),
    blank: Object.fromEntries(
      list.map(field => [field.name, field.complete ? null : (field.options.default ?? null)]),
    ),
    readers: {
      values: list.map(field => toReader(field, field.name)),
      serialized: stored.map(field => toReader(field, field.serializedName, field.fromData)),
      row: stored.map(field => toReader(field, field.columnName, field.fromColumn)),
      backend: shared.map(field => toReader(field, field.options.backendName!, field.fromData)),
    },
  }
}

function describeField(
  typeName: string,
  name: string,
  field: AnyField,
  snakeCase: boolean,
): FieldType {
  const { codec, isTransient = false, isList = false, modelType } = field
  const options: FieldOptions<unknown> = field.options
  const fromData = options.deserialize ?? codec.read
  const parse = codec.readColumn
  const makeDefault =
    typeof options.default === 'function' ? (options.default as () => unknown) : undefined
  return {
    name,
    serializedName: options.serializedName ?? (snakeCase ? toSnakeCase(name) : name),
    columnName: options.columnName ?? name,
    codec,
    options,
    isTransient,
    list: isList,
    toData: options.serialize ?? codec.write,
    fromData,
    fromColumn: parse ? (column: never) => convert(fromData, parse(column)) : fromData,
    complete: options.required ? () => refuse(`${typeName}.${name} is missing`) : makeDefault,
    // A getter, because the type may be declared later.
    get modelType() {
      return modelType?.()
    },
  }
}

function toReader({ name, complete }: FieldType, key: string, conversion?: Conversion): Reader {
  return { name, key, conversion, complete }
}

function refuse(message: string): never {
  throw new Error(message)
}

function toSnakeCase(name: string) {
  return name.replace(/[A-Z]+|\d+/g, part => `_${part.toLowerCase()}`)
}
