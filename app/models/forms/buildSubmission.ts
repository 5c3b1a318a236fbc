import type { ActiveForm, FormAnswers, FormSubmission, SubmittedResponse } from './ActiveForm'
import { listFields } from './shownFields'
import { cleanAnswer, coerce, type FormElement } from './TripWorkflowForm'

/** Returns the answers of all pages. Unchanged answers get the time when the form was opened. */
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

/** Returns true if the answer is typed text. A photo's field never accepts text. */
const isTyped = ({ tagName, type }: Field) => tagName === 'TextInput' && type !== 'file'

/** Converts the initial value, because it may have been copied from a field of another type. */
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
  // Numbers are also sent as text.
  if (typeof value === 'string') return cleanAnswer(value.trim(), type)
  return value ?? (defaultValue === '' ? defaultValue : null)
}
