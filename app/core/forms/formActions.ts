import { findForm } from './FormController'
import type { FieldErrors, FormValues, StateWithForms } from './formState'

type FormAction<T> = (services: { getState: () => StateWithForms }) => T

/** Submits a form. Resolves with true once its `onSubmit` has succeeded. Never rejects. */
export const submitForm =
  (form: string): FormAction<Promise<boolean>> =>
  async ({ getState }) =>
    (await findForm(getState(), form)?.submit()) ?? false

/** Replaces all values. A reset still restores the initial ones. */
export const initializeForm =
  (form: string, values: object): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.setValues(values as FormValues)

/**
 * Changes some initial values of a form that its screen doesn't reinitialize. Fields that the
 * driver has changed keep their value if the form has `keepDirtyOnReinitialize`.
 */
export const updateInitialValues =
  (form: string, values: FormValues): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.updateInitialValues(values)

/** Restores the initial values, and marks all fields as untouched. */
export const resetForm =
  (form: string): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.reset()

export const changeFieldValue =
  (form: string, field: string, value: unknown): FormAction<void> =>
  ({ getState }) =>
    findForm(getState(), form)?.setValue(field, value)

/** Shows these errors until the form is validated again. */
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
