import type { ActiveForm, FormAnswers, FormSubmission, SubmittedResponse } from './ActiveForm'
import { listFields } from './shownFields'
import { coerce, type FormElement } from './TripWorkflowForm'

/** The answers of all pages. One that the driver left as it was dates from the start. */
export function buildSubmission(
  { form, formName, pages, initializationTime }: ActiveForm,
  { values, initialValues, leftAt }: FormAnswers,
): FormSubmission {
  const types = new Map(form?.fields.map(({ name, type }) => [name, type]))
  const responses: Record<string, SubmittedResponse> = {}
  pages.forEach(({ elements }, page) => {
    for (const [name, tagName] of listFields(elements)) {
      const type = types.get(name)
      if (!type) continue
      const field = { tagName, type, initialValue: initialValues[name] }
      const defaultValue = readDefault(field)
      const value = readAnswer(values[name], field, defaultValue)
      const pristine = value === defaultValue
      const timestamp = pristine ? initializationTime : leftAt[page]
      responses[name] = { type, value, defaultValue, timestamp, pristine }
    }
  })
  return { name: formName, responses }
}

interface Field {
  tagName: FormElement['tagName']
  type: string
  initialValue: unknown
}

/** No text stands for a photo. */
const isTyped = ({ tagName, type }: Field) => tagName === 'TextInput' && type !== 'file'

/** A field that follows another one begins with that one's value, which can be of another type. */
function readDefault(field: Field) {
  const { tagName, type, initialValue } = field
  if (initialValue == null) return tagName === 'Switch' ? false : null
  return isTyped(field) ? initialValue : coerce(initialValue, type)
}

function readAnswer(value: unknown, field: Field, defaultValue: unknown) {
  const { tagName, type, initialValue } = field
  if (value === undefined || value === initialValue) return defaultValue
  if (tagName === 'Switch') return value == null ? false : coerce(value, type)
  if (!isTyped(field)) return coerce(value, type)
  // Numbers, too, are sent as they were typed.
  if (typeof value === 'string') return value.trim()
  return value ?? (defaultValue === '' ? defaultValue : null)
}
