import { actionType, createReducer, on } from 'app/core/store'

export type FormValues = Record<string, unknown>

/** A message, or a message for several fields. */
export type FieldError = string | { message: string; errorFields: readonly string[] }
export type FieldErrors = Record<string, FieldError | null | undefined>

export interface FormState {
  /** Distinguishes the form from earlier and later forms with the same name. */
  instance: number
  values: FormValues
  initialValues: FormValues
  /** The mounted fields, in the order in which they were registered. */
  fieldOrder: readonly string[]
  fields: Record<string, { touched: boolean } | undefined>
  errors: FieldErrors
  /** Why the latest submission failed. Each failure is a new object. */
  formError?: { message: string; originalError: unknown }
  /** How many submissions were requested. */
  submitRequests: number
  /** How many submissions were prevented by errors. */
  refusals: number
  submitting: boolean
}

type Forms = Record<string, FormState | undefined>

export interface StateWithForms {
  form: Forms
}

export const MOUNT_FORM = actionType<{ form: string; state: FormState }>('form/MOUNT_FORM')
export const CHANGE_FORM = actionType<{
  form: string
  instance: number
  changes: Partial<FormState>
}>('form/CHANGE_FORM')
export const UNMOUNT_FORM = actionType<{ form: string; instance: number }>('form/UNMOUNT_FORM')

// The actions contain values under the name of their field, so that the action log recognizes a
// password.
export const formReducer = createReducer<Forms>(
  [
    on(MOUNT_FORM, (forms, { form, state }) => ({ ...forms, [form]: state })),
    on(CHANGE_FORM, (forms, action) => {
      const form = forms[action.form]
      if (form?.instance !== action.instance) return forms
      return { ...forms, [action.form]: { ...form, ...action.changes } }
    }),
    on(UNMOUNT_FORM, (forms, { form, instance }) => {
      if (forms[form]?.instance !== instance) return forms
      const { [form]: _, ...others } = forms
      return others
    }),
  ],
  {},
)

const noValues = {}

export function getFormValues<V extends object = FormValues>(
  state: StateWithForms,
  form: string,
): Partial<V> {
  return (state.form[form]?.values ?? noValues) as Partial<V>
}

export function getFormState(state: StateWithForms, form: string): FormState | undefined {
  return state.form[form]
}

export function getErrorText(error: FieldError | null | undefined): string | undefined {
  return (typeof error === 'object' ? error?.message : error) || undefined
}
