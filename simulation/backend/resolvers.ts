import { formatInstant } from 'app/core/time/instant'
import type { Call } from './Call'

/** Returns the value of a field that isn't a column of the type's rows. */
type Resolver = (row: never, args: never, call: Call) => unknown

/** One subject's part of the schema's types. Most fields are simply columns of the rows. */
export interface Subject {
  /** Each mutation checks everything before it changes anything. */
  mutations?: Readonly<Record<string, (input: never, call: Call) => object>>
  types?: Readonly<Record<string, Readonly<Record<string, Resolver>>>>
}

export const nodes = (rows: readonly unknown[]) => ({ nodes: rows })

/** Returns the last rows, or all of them without a count. */
export const takeLast = <T>(rows: readonly T[], count?: number | null) =>
  count == null ? rows : rows.slice(Math.max(0, rows.length - count))

/** Returns the values that the input wants to change. */
export const pickFields = (input: { fields: readonly string[] }, allowed?: readonly string[]) =>
  Object.fromEntries(
    Object.entries(input).filter(
      ([name]) =>
        name !== 'fields' && input.fields.includes(name) && (allowed?.includes(name) ?? true),
    ),
  )

export const now = () => formatInstant(Temporal.Now.instant())
