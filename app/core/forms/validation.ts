import type { FormValues } from './formState'

/**
 * Returns a message if the value is invalid. Receives all values of the form, even if they aren't
 * shown.
 */
export type Validator = (value: unknown, values: FormValues) => string | null | undefined

export function findError(validators: readonly Validator[], value: unknown, values: FormValues) {
  for (const validate of validators) {
    const error = validate(value, values)
    if (error) return error
  }
}

export function trimValues(values: FormValues, skipTrim: readonly string[] = []): FormValues {
  const trimmed = { ...values }
  for (const [name, value] of Object.entries(values)) {
    if (typeof value === 'string' && !skipTrim.includes(name)) trimmed[name] = value.trim()
  }
  return trimmed
}
