import type { FieldErrors, FormValues } from 'app/core/forms'
import type { ActiveForm } from './ActiveForm'
import { findShownFields } from './shownFields'

/** The key of the single message about all required fields without an answer. */
export const MISSING_FIELDS = '__MISSING_REQUIRED_FIELDS__'
const missingText = 'One or more required fields are missing.'

/** Returns the messages by field, for all fields up to `lastPage` that the driver can see. */
export function validatePages(
  { form, pages, validFields }: ActiveForm,
  lastPage: number,
  values: FormValues,
): FieldErrors {
  if (!form) return {}
  const { missing, errors } = form.validateResponses(values)
  const shownErrors: FieldErrors = {}
  const errorFields: string[] = []
  for (const { elements } of pages.slice(0, lastPage)) {
    for (const [name, tagName] of findShownFields(elements, { values, validFields })) {
      if (!errors[name]) continue
      if (missing.includes(name)) {
        // A switch that the driver hasn't touched is off, so its answer isn't missing.
        if (tagName === 'Switch') continue
        errorFields.push(name)
      }
      shownErrors[name] = errors[name]
    }
  }
  if (errorFields.length > 0) shownErrors[MISSING_FIELDS] = { message: missingText, errorFields }
  return shownErrors
}

/** Returns the errors as lines for a prompt. The first line is about all missing fields. */
export function listErrors({ [MISSING_FIELDS]: missing, ...errors }: FieldErrors): string[] {
  const errorFields = typeof missing === 'object' ? (missing?.errorFields ?? []) : []
  const others = Object.entries(errors).flatMap(([name, error]) =>
    errorFields.includes(name) ? [] : [error as string],
  )
  return missing ? [missingText, ...others] : others
}
