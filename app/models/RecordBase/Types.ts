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

/** A field of a record, which holds values of type `T`. */
export interface Field<T> extends AnyField {
  readonly [valueType]?: T
  readonly options: FieldOptions<T>
}

/** A field whose type of values doesn't matter. `Field<any>` would turn the values into `any`. */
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
  /** The key in the serialized form. Defaults to the field's name. */
  serializedName?: string
  /** The database column. Defaults to the field's name. */
  columnName?: string
  /** The key in the backend's data, for records that aren't synced in their serialized form. */
  backendName?: string
  /** Used if a record has no value for the field. A function is called for each record. */
  default?: T | (() => T)
  /** Creating or reading a record without a value for this field throws. */
  required?: boolean
  /** Converts a value to plain data, instead of the default conversion. Never gets null. */
  serialize?(value: NonNullable<T>): unknown
  /** Converts plain data to a value, instead of the default conversion. Never gets null. */
  deserialize?(data: unknown): T
}

// Options that make sure that a field is never null.
type Required<T> = FieldOptions<T> & { required: true }
type Defaulted<T> = FieldOptions<T> & { default: T | (() => T) }

interface Declare<Base> {
  <T extends Base = Base>(options: Required<NoInfer<T>>): RequiredField<T>
  <T extends Base = Base>(options: Defaulted<NoInfer<T>>): Field<T>
  <T extends Base = Base>(options?: FieldOptions<NoInfer<T> | null>): Field<T | null>
}

type ModelClass<T> = abstract new (values: never) => T
/** A record type, or a function that returns it if it is declared later. */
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
  /** An instant. The app shows it in the carrier's time zone. */
  DATETIME: declare<Temporal.Instant>(instant),
  /** A log date, "YYYY-MM-DD". */
  DATE: declare<string>(date),
  // This and TIME_OF_DAY are never null, because a log can't be divided into days without them.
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
  /** A value that is only kept in memory. It isn't stored, sent or compared. */
  TRANSIENT: declare<unknown>(transient, { isTransient: true }) as DeclareObject,
  MODEL: declareModel,
  // Collections are empty by default.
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
