/*
 * Provides the building blocks for validators: functions of a value and all form values that
 * return undefined to pass, or a message. Simple rules wrap a yes-or-no test in `check`, while
 * combinators such as `all`, `optional` and `trimmed` wrap other validators and hand the form
 * values on to them. Rules differ in how they treat missing values, so that choice matters when
 * combining them.
 */
import type { Validator } from 'app/core/forms'
import { recordEquals } from '../../recordEquals'

/** Replaces a validator's default message. */
export type Message = string | null

export const check =
  (passes: (value: unknown) => boolean, message: string): Validator =>
  value =>
    passes(value) ? undefined : message

/**
 * Zero, false and an empty list are not empty, so they satisfy `required`.
 */
export function isEmpty(value: unknown) {
  return value == null || (typeof value === 'string' && value.trim() === '')
}

/** Passes if all validators pass. */
export const all =
  (validators: readonly Validator[], message?: Message): Validator =>
  (value, values) => {
    // Later validators don't run after an error, so they can rely on what earlier ones have
    // checked.
    for (const validate of validators) {
      const error = validate(value, values)
      if (error) return message ?? error
    }
  }

/** Passes if at least one validator passes. */
export const any =
  (validators: readonly Validator[], message?: Message): Validator =>
  (value, values) => {
    // Unlike `all`, this runs every validator, even after one has passed.
    const errors = validators.map(validate => validate(value, values))
    if (errors.length > 0 && !errors.every(Boolean)) return
    // Without validators there is no first error, so the result is `message`, or undefined if that
    // is missing too.
    return message ?? errors[0]
  }

export const optional =
  (validator: Validator): Validator =>
  (value, values) =>
    isEmpty(value) ? undefined : validator(value, values)

export const required = (message?: Message) =>
  check(value => !isEmpty(value), message ?? 'Required.')

export const equals = (expected: unknown, message?: Message) =>
  check(value => recordEquals(value, expected), message ?? 'Must equal pre-defined value.')

export const number = (message?: Message) =>
  check(value => !Number.isNaN(readNumber(value)), message ?? 'Must be a number.')

export const integer = (message?: Message) =>
  check(value => Number.isInteger(readNumber(value)), message ?? 'Must be an integer.')

export const text = (message?: Message) =>
  check(value => typeof value === 'string', message ?? 'Must be a text string.')

/**
 * Comparing with NaN gives false, so a value without a number fails here and in `maxValue`.
 */
export const minValue = (min: number, message?: Message) =>
  check(value => readNumber(value) >= min, message ?? `Must be at least ${min}.`)

export const maxValue = (max: number, message?: Message) =>
  check(value => readNumber(value) <= max, message ?? `Must be less than ${max}.`)

export const nonNegativeNumber = (message?: Message) =>
  minValue(0, message ?? 'Must be a non-negative number.')

export const minLength = (min: number, message?: Message) =>
  check(value => getLength(value) >= min, message ?? `Must be at least ${min} characters.`)

/**
 * A missing value passes here but fails `minLength`, and therefore `betweenLength` too.
 */
export const maxLength = (max: number, message?: Message) =>
  check(
    value => value == null || getLength(value) <= max,
    message ?? `Cannot be longer than ${max} characters.`,
  )

/**
 * The outer message replaces those of both parts, so the driver sees the whole range whichever
 * limit is broken.
 */
export const betweenLength = (min: number, max: number, message?: Message) =>
  all([minLength(min), maxLength(max)], message ?? `Must be between ${min} and ${max} characters.`)

/** Treats a missing value as an empty text. */
export const regex = (pattern: RegExp, message?: Message) =>
  check(
    value => pattern.test(String(value ?? '')),
    message ?? 'Value does not match the required pattern.',
  )

export const ascii = (message?: Message) =>
  regex(/^[ -~]*$/, message ?? 'Value must contain ascii characters only.')

/**
 * The last group needs a digit, or a point with one or two digits. So "12.5" and ".5" match, but
 * "5.", "12.345" and an empty text don't.
 */
export const monetary = (allowNegative: boolean, message?: Message) => {
  const kind = allowNegative ? 'monetary' : 'non-negative monetary'
  return regex(
    allowNegative ? /^[+-]?\d*(\d|\.\d\d?)$/ : /^\+?\d*(\d|\.\d\d?)$/,
    message ?? `Must be a ${kind} value with at most two digits after the decimal point.`,
  )
}

/**
 * The comparison is strict: the text "5" doesn't match the number 5.
 */
export const matchField =
  (name: string, message?: Message): Validator =>
  (value, values) =>
    value === values[name] ? undefined : (message ?? `Must match the value of ${name}.`)

/** Runs the validator on another field. */
export const pickField =
  (name: string, validator: Validator, message?: Message): Validator =>
  (_, values) =>
    Object.hasOwn(values, name)
      ? validator(values[name], values)
      : (message ?? `Could not find field ${name}.`)

/**
 * Unlike `optional`, this still validates empty and blank texts.
 */
export const ifPresent =
  (validator: Validator): Validator =>
  (value, values) =>
    value == null ? undefined : validator(value, values)

/** Runs the validator on the text without the blanks around it. */
export const trimmed =
  (validator: Validator): Validator =>
  (value, values) =>
    validator(typeof value === 'string' ? value.trim() : value, values)

/** Returns NaN if there is no number. Ignores text after the number. */
function readNumber(value: unknown) {
  // Infinity is returned as is, so it passes `number` but not `integer`.
  if (typeof value === 'number') return value
  return typeof value === 'string' ? Number.parseFloat(value) : Number.NaN
}

function getLength(value: unknown) {
  // With -1, a missing value is shorter than an empty text and fails even a minimum of 0.
  return value == null ? -1 : String(value).length
}
