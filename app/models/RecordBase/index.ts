import {
  describe,
  type Fields,
  type RecordClass,
  type RecordType,
  type Row,
  TYPE,
  type TypeOptions,
} from './description'
import {
  type AnyRecord,
  BaseRecord,
  backendValues,
  deserialize,
  deserializePart,
  fieldPath,
  fromRow,
  isRecord,
  isRecordClass,
  type NewValues,
  type RecordMethods,
  readValue,
  serialize,
  typeOf,
  type Values,
} from './record'
import { Types } from './Types'

export type { AnyRecord, Fields, RecordClass, RecordType, Row, Values }
export { Types }

type Instance<F extends Fields> = RecordMethods<F> & Values<F>
type AnyClass<T = unknown> = abstract new (values: never) => T

interface Options<F extends Fields> extends TypeOptions {
  fields: F
  /** Called for every new record. Can complete its values, including transient ones, or throw. */
  init?: (values: { -readonly [K in keyof Values<F>]: Values<F>[K] }) => void
  /** The field whose value selects the subtype, see `defineSubtypes`. */
  polymorphicOn?: keyof F & string
}

interface EmbeddedClass<F extends Fields, T = Instance<F>> {
  new (...values: NewValues<F>): T
  readonly [TYPE]: RecordType
  fieldPathFromSerializedKeyPath(path: string): string
}

interface StoredClass<F extends Fields, T = Instance<F>> extends EmbeddedClass<F, T> {
  readonly tableName: string
  readonly fields: RecordType['fields']
  fromRow<R>(this: AnyClass<R>, row: Row): R
}

/** Creates an embedded type: its records are stored inside others, not in a table of their own. */
function createType<const F extends Fields>(options: Options<F>): EmbeddedClass<F> {
  return define(BaseRecord, options) as unknown as EmbeddedClass<F>
}

/** Creates a stored type: its records are the rows of a table. */
export function mapTable<const F extends Fields>(
  options: Options<F> & { tableName: string },
): StoredClass<F> {
  return define(BaseRecord, options) as unknown as StoredClass<F>
}

// Only the static members, because a class can't extend a type with two different constructors.
type Statics<C> = { [K in Exclude<keyof C, 'prototype'>]: C[K] }

/**
 * Creates a subtype of a family. It has only the given fields, and all other fields of the family
 * are null. `value` is the value of the `polymorphicOn` field that selects this subtype.
 */
function createSubtype<
  const F extends Fields,
  C extends AnyClass & { readonly [TYPE]: RecordType },
>(
  Family: C,
  {
    value,
    ...options
  }: { name: string; value: string | number; fields: F; init?: Options<F>['init'] },
): EmbeddedClass<F, Instance<F> & InstanceType<C>> & Statics<C> {
  const { polymorphicOn, tableName, snakeCase, list } = Family[TYPE]
  if (!polymorphicOn) throw new Error(`${Family[TYPE].name} has no subtypes`)
  const choosing = options.fields[polymorphicOn]
  const fields = {
    ...options.fields,
    [polymorphicOn]: { ...choosing, options: { ...choosing.options, default: value } },
  }
  const Subtype = define(Family as unknown as typeof BaseRecord, {
    ...options,
    fields,
    tableName,
    snakeCase,
  })
  for (const { name } of list) {
    if (!(name in fields)) Object.defineProperty(Subtype.prototype, name, { value: null })
  }
  return Subtype as never
}

/** Registers the subtypes of a family, so that records read as the family get the right subtype. */
export function defineSubtypes(Family: AnyClass & { [TYPE]: RecordType }, subtypes: RecordClass[]) {
  const { polymorphicOn } = Family[TYPE]
  Family[TYPE].subtypes = new Map(
    subtypes.map(Subtype => [Subtype[TYPE].fields[polymorphicOn!].options.default, Subtype]),
  )
}

/**
 * Returns a function that creates subtypes of a family which differ only in their payload. It takes
 * the value that selects the subtype, and the fields of the payload.
 */
export function payloadTypes<
  C extends AnyClass & { readonly [TYPE]: RecordType },
  const Common extends Fields,
>(Family: C, common: Common) {
  return <const F extends Fields>(value: string, fields: F) => {
    const { snakeCase } = Family[TYPE]
    const Payload = createType({ name: `${value} payload`, snakeCase, fields })
    const payload = Types.MODEL(Payload, { required: true })
    const Subtype = createSubtype(Family, { name: value, value, fields: { ...common, payload } })
    return Object.assign(Subtype, { Payload })
  }
}

export const Model = {
  createType,
  createSubtype,
  serialize,
  deserialize: <T>(data: object, type: AnyClass<T>): T =>
    deserialize(data as Row, type as unknown as RecordClass) as T,
  deserializePart: <T>(data: object, type: AnyClass<T>) =>
    deserializePart(data as Row, type as unknown as RecordClass) as {
      record: T | null
      damaged: readonly string[]
    },
  valuesFromBackend: <T>(data: object, type: AnyClass<T>) =>
    backendValues(data as Row, type as unknown as RecordClass) as Partial<T>,
  isInstance: isRecord,
  getType: (typeOrRecord: AnyClass | AnyRecord): RecordType =>
    isRecordClass(typeOrRecord) ? typeOrRecord[TYPE] : typeOf(typeOrRecord as AnyRecord),
  readValue,
  createAdapter,
}

/** Returns a function that creates a target record by copying same-named fields from a source. */
function createAdapter<T, S extends AnyRecord>(Target: AnyClass<T>, Source: AnyClass<S>) {
  const Type = Target as unknown as RecordClass & (new (values: Row) => T)
  const shared = Object.keys(Type[TYPE].fields).filter(name => name in Model.getType(Source).fields)
  return (source: S): T =>
    new Type(Object.fromEntries(shared.map(name => [name, source[name as keyof S]])))
}

function define(Base: typeof BaseRecord, options: TypeOptions): typeof BaseRecord {
  const type = describe(options)
  return class extends Base {
    static override readonly [TYPE] = type
    static readonly tableName = type.tableName
    static readonly fields = type.fields
    static readonly fromRow = function (this: RecordClass, row: Row) {
      return fromRow(row, this)
    }
    static readonly fieldPathFromSerializedKeyPath = function (this: RecordClass, path: string) {
      return fieldPath(path, this)
    }
  }
}
