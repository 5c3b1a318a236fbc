export {
  Field,
  type FieldBinding,
  Form,
  FormContext,
  type FormHandle,
  type FormProps,
  useField,
  useFormValue,
} from './Form'
export type { FieldOptions } from './FormController'
export {
  changeFieldValue,
  initializeForm,
  resetForm,
  setFormErrors,
  submitForm,
  touchFields,
  untouchFields,
  updateInitialValues,
} from './formActions'
export {
  type FieldError,
  type FieldErrors,
  type FormState,
  type FormValues,
  formReducer,
  getErrorText,
  getFormState,
  getFormValues,
} from './formState'
export type { Validator } from './validation'
