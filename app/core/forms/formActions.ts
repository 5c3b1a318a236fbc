import { findForm } from './FormController'
import type { FieldErrors, FormValues, StateWithForms } from './formState'

type FormAction<T> = (services: { getState: () => StateWithForms }) => T

/** True once the form's `onSubmit` has succeeded. Never rejects. */
export const submitForm =
  (form: string): FormAction<Promise<boolean>> =>
  async ({ getState }) =>
    (await findForm(getState(), form)?.submit()) ?? false

/** Replaces all values. A later reset still goes back to the initial ones. */
export const initializeForm =
  (form: string, values: object): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.setValues(values as FormValues)

/**
 * Changes some of the values with which the fields of a form begin, for one that isn't reinitialized
 * by its screen. What the driver has changed since stays if the form keeps such fields.
 */
export const updateInitialValues =
  (form: string, values: FormValues): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.updateInitialValues(values)

/** Back to the initial values, nothing touched. */
export const resetForm =
  (form: string): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.reset()

export const changeFieldValue =
  (form: string, field: string, value: unknown): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.setValue(field, value)

/** Holds until the form validates again. */
export const setFormErrors =
  (form: string, errors: FieldErrors): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.setErrors(errors)

export const touchFields =
  (form: string, fields: readonly string[]): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.setTouched(fields, true)

export const untouchFields =
  (form: string, fields: readonly string[]): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.setTouched(fields, false)
