import { fitsInt } from 'app/core/fitsInt'
import { BackendError } from 'app/models/BackendError'

/** A field to request from the backend, and a check of its value. */
export interface Field<T> {
  /** The name and the arguments of the field, if its key alone isn't enough. */
  readonly source?: string
  /** The requested fields of an object. */
  readonly selection?: string
  /**
   * Returns the value, or throws an error with the path of the first invalid value. With
   * `leaveOut`, invalid items of a list are reported to it and left out instead.
   */
  read(value: unknown, path: string, leaveOut?: LeaveOut): T
}

type LeaveOut = (error: unknown) => void

export type Fields = Readonly<Record<string, Field<unknown>>>
export type Answer<F extends Fields> = {
  [K in keyof F]: F[K] extends Field<infer T> ? T : never
}

/** A GraphQL query or mutation, and a check of its response. */
export interface GraphQLRequest<T> {
  readonly text: string
  readonly data: Field<T>
}

export const text = scalar(value => typeof value === 'string')
export const integer = scalar(
  (value): value is number => Number.isInteger(value) && fitsInt(value as number),
)
export const decimal = scalar(value => typeof value === 'number')
export const flag = scalar(value => typeof value === 'boolean')
export const textOrNumber = scalar(value => typeof value === 'string' || typeof value === 'number')
// Any JSON. It isn't checked here.
export const json = scalar((_value): _value is unknown => true)
export const record = scalar(isRecord)
export const array = scalar((value): value is unknown[] => Array.isArray(value))
export const texts = scalar(
  (value): value is string[] =>
    Array.isArray(value) && value.every(item => typeof item === 'string'),
)

export const object = <F extends Fields>(fields: F, source?: string): Field<Answer<F>> => ({
  source,
  selection: select(fields),
  read: (value, path, leaveOut) => readFields(fields, value, path, leaveOut),
})

export const list = <F extends Fields>(fields: F, source?: string): Field<Answer<F>[]> => ({
  source,
  selection: select(fields),
  read(value, path, leaveOut) {
    if (!Array.isArray(value)) throw refuse(path)
    return value.flatMap((item, index) => {
      try {
        return [readFields(fields, item, `${path}.${index}`, leaveOut)]
      } catch (error) {
        if (!leaveOut) throw error
        leaveOut(error)
        return []
      }
    })
  },
})

/** A page of a longer list. */
export const nodes = <F extends Fields>(fields: F, source?: string) =>
  object({ nodes: list(fields) }, source)

/** An object that must have the given type. Otherwise, the backend leaves out its fields. */
export const on = <F extends Fields>(type: string, fields: F, source?: string) => ({
  ...object(fields, source),
  selection: `{ ... on ${type} ${select(fields)} }`,
})

/** A record that the backend finds by its ID. */
export function node<F extends Fields>(type: string, args: string, fields: F): Field<Answer<F>> {
  const field = on(type, fields, `node(${args})`)
  return {
    ...field,
    read(value, path, leaveOut) {
      if (value === null) throw new BackendError(BackendError.NodeNotFound)
      return field.read(value, path, leaveOut)
    },
  }
}

/**
 * The field of a record with a version. An invalid value is left out, and the rest of the record is
 * still used. The version is then 0, so that the record is requested again.
 */
export function tolerant<T>(fields: Fields, field: Field<T>): Field<T> {
  const isUsable = (key: string, value: unknown) => {
    try {
      fields[key].read(value, key)
      return true
    } catch {
      return false
    }
  }
  return {
    ...field,
    read(value, path, leaveOut) {
      if (!isRecord(value)) return field.read(value, path, leaveOut)
      const damaged = Object.keys(fields).filter(
        key => !fields[key].selection && !isUsable(key, value[key]),
      )
      if (damaged.length === 0) return field.read(value, path, leaveOut)
      leaveOut?.(refuse(`${path}.${damaged}`))
      const others = Object.entries(value).filter(([key]) => !damaged.includes(key))
      return field.read({ ...Object.fromEntries(others), version: 0 }, path, leaveOut)
    },
  }
}

/** Returns the same fields, but each of them may be null. */
export function optional<F extends Fields>(fields: F) {
  const entries = Object.entries(fields).map(([key, field]) => [
    key,
    {
      ...field,
      read: (value: unknown, path: string, leaveOut?: LeaveOut) =>
        value == null ? null : field.read(value, path, leaveOut),
    },
  ])
  return Object.fromEntries(entries) as { [K in keyof F]: Field<Answer<F>[K] | null> }
}

function scalar<T>(isValid: (value: unknown) => value is T): Field<T> {
  return {
    read(value, path) {
      if (!isValid(value)) throw refuse(path)
      return value
    },
  }
}

function readFields<F extends Fields>(
  fields: F,
  value: unknown,
  path: string,
  leaveOut?: LeaveOut,
) {
  if (!isRecord(value)) throw refuse(path)
  const answer = { ...value }
  for (const key in fields) {
    const read = fields[key].read(value[key], `${path}.${key}`, leaveOut)
    if (key in value) answer[key] = read
  }
  return answer as Answer<F>
}

function select(fields: Fields) {
  const parts = Object.entries(fields).map(([key, { source = key, selection = '' }]) => {
    const [name] = source.split('(')
    return `${name === key ? source : `${key}: ${source}`} ${selection}`.trimEnd()
  })
  return `{ ${parts.join(' ')} }`
}

const refuse = (path: string) => new TypeError(`unexpected value at ${path}`)

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
