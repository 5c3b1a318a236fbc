import { formatInstant } from 'app/core/time/instant'
import type { Call } from './Call'

/** Gives a field of a type's rows that is not simply a column of theirs. */
type Resolver = (row: never, args: never, call: Call) => unknown

/** What one subject adds to the schema's types. Rows serve as the answers of most fields. */
export interface Subject {
  /** Each checks everything before it changes anything. */
  mutations?: Readonly<Record<string, (input: never, call: Call) => object>>
  types?: Readonly<Record<string, Readonly<Record<string, Resolver>>>>
}

export const nodes = (rows: readonly unknown[]) => ({ nodes: rows })

/** The last so many, or all. */
export const takeLast = <T>(rows: readonly T[], count?: number | null) =>
  count == null ? rows : rows.slice(Math.max(0, rows.length - count))

/** Those of the values that the input says are to change. */
export const pickFields = (input: { fields: readonly string[] }, allowed?: readonly string[]) =>
  Object.fromEntries(
    Object.entries(input).filter(
      ([name]) =>
        name !== 'fields' && input.fields.includes(name) && (allowed?.includes(name) ?? true),
    ),
  )

export const now = () => formatInstant(Temporal.Now.instant())
