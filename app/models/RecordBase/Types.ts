import { getPhoneZone } from 'app/core/time/zone'
import {
  boolean,
  type Codec,
  date,
  instant,
  integer,
  listOf,
  mapOf,
  numberOrText,
  plainObject,
  scalar,
  text,
  timeOfDay,
  timeZone,
  transient,
} from './codecs'
import type { RecordClass } from './description'
import { isRecordClass, recordCodec } from './record'

declare const valueType: unique symbol

/** One field of a record, holding values of the type `T`. */
export interface Field<T> extends AnyField {
  readonly [valueType]?: T
  readonly options: FieldOptions<T>
}

/** A field as far as its values' type does not matter: naming one there would make them `any`. */
export interface AnyField {
  readonly codec: Codec
  readonly options: object
  readonly isPrimaryKey?: boolean
  readonly isTransient?: boolean
  readonly isList?: boolean
  readonly modelType?: () => RecordClass
}

interface RequiredField<T> extends Field<T> {
  readonly options: Required<T>
}

export interface FieldOptions<T> {
  /** The key in the serialised form; the field's name when left out. */
  serializedName?: string
  /** The database column; the field's name when left out. */
  columnName?: string
  /** The key in the back-end's data, for records that are not exchanged in their serialised form. */
  backendName?: string
  /** The value of a record that is given none: a value, or a function called for each record. */
  default?: T | (() => T)
  /** A record cannot be read without this field. */
  required?: boolean
  /** Replaces how a value that is present is written to plain data. */
  serialize?(value: NonNullable<T>): unknown
  /** Replaces how data that is present is read. */
  deserialize?(data: unknown): T
}

// What makes a field never null.
type Required<T> = FieldOptions<T> & { required: true }
type Defaulted<T> = FieldOptions<T> & { default: T | (() => T) }

interface Declare<Base> {
  <T extends Base = Base>(options: Required<NoInfer<T>>): RequiredField<T>
  <T extends Base = Base>(options: Defaulted<NoInfer<T>>): Field<T>
  <T extends Base = Base>(options?: FieldOptions<NoInfer<T> | null>): Field<T | null>
}

type ModelClass<T> = abstract new (values: never) => T
/** A record type, or a function giving one that is declared later. */
type ModelSource<T> = ModelClass<T> | (() => ModelClass<T>)
type ElementSource<T> = Field<T | null> | ModelSource<T>

const declare = <Base>(codec: Codec, more: Partial<Field<unknown>> = {}) =>
  ((options = {}) => ({ codec, options, ...more })) as Declare<Base>

export const Types = {
  ID: declare<number>(scalar, { isPrimaryKey: true }),
  INT: declare<number>(integer),
  STR: declare<string>(text),
  BOOL: declare<boolean>(boolean),
  NUMBER: declare<number>(numberOrText),
  NUMBER_OR_STRING: declare<number | string>(numberOrText),
  /** An instant; its time zone is the carrier's. */
  DATETIME: declare<Temporal.Instant>(instant),
  /** A log date, "YYYY-MM-DD". */
  DATE: declare<string>(date),
  // Without these a log has no days, so that there always is one.
  TIME_ZONE: (options: FieldOptions<string> = {}): Field<string> => ({
    codec: timeZone,
    options: { default: getPhoneZone, ...options },
  }),
  /** "HH:mm:ss", midnight by default. */
  TIME_OF_DAY: (options: FieldOptions<string> = {}): Field<string> => ({
    codec: timeOfDay,
    options: { default: '00:00:00', ...options },
  }),
  /** Plain data of any shape. */
  OBJECT: declare<unknown>(plainObject) as DeclareObject,
  /** Kept in memory only. */
  TRANSIENT: declare<unknown>(transient, { isTransient: true }) as DeclareObject,
  MODEL: declareModel,
  // Collections are empty unless a default says otherwise.
  LISTOF: declareList,
  MAPOF: <T>(element: ElementSource<T>, options: FieldOptions<ReadonlyMap<string, T>> = {}) =>
    collection<ReadonlyMap<string, T>>(mapOf(elementCodec(element)), () => new Map(), options),
}

interface DeclareObject {
  <T = Record<string, unknown>>(options: Required<NoInfer<T>>): RequiredField<T>
  <T = Record<string, unknown>>(options: Defaulted<NoInfer<T>>): Field<T>
  <T = Record<string, unknown>>(options?: FieldOptions<NoInfer<T> | null>): Field<T | null>
}

function declareModel<T>(source: ModelSource<T>, options: Required<NoInfer<T>>): RequiredField<T>
function declareModel<T>(source: ModelSource<T>, options: Defaulted<NoInfer<T>>): Field<T>
function declareModel<T>(
  source: ModelSource<T>,
  options?: FieldOptions<NoInfer<T> | null>,
): Field<T | null>
function declareModel<T>(source: ModelSource<T>, options: FieldOptions<T> = {}): Field<T> {
  const modelType = toModelType(source)
  return { codec: recordCodec(modelType), options, modelType }
}

function declareList<T>(
  element: ElementSource<T>,
  options: FieldOptions<readonly NoInfer<T>[] | null> & { default: null },
): Field<readonly T[] | null>
function declareList<T>(
  element: ElementSource<T>,
  options?: FieldOptions<readonly NoInfer<T>[]>,
): Field<readonly T[]>
function declareList<T>(element: ElementSource<T>, options = {}): Field<readonly T[]> {
  const modelType = typeof element === 'function' ? toModelType(element) : undefined
  return {
    ...collection<readonly T[]>(listOf(elementCodec(element)), () => [], options),
    isList: true,
    modelType,
  }
}

function collection<T>(codec: Codec, empty: () => T, options: FieldOptions<T>): Field<T> {
  return { codec, options: { default: empty, ...options } }
}

function elementCodec(element: ElementSource<unknown>): Codec {
  return typeof element === 'function' ? recordCodec(toModelType(element)) : element.codec
}

function toModelType(source: ModelSource<unknown>): () => RecordClass {
  return (isRecordClass(source) ? () => source : source) as () => RecordClass
}
