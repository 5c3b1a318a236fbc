import type { FormValues } from 'app/core/forms'
import { isEmpty } from '../validators'
import { cleanAnswer } from './coerce'
import { buildField, type FormFieldConfig, type TripWorkflowFormField } from './fields'
import { type FormElement, parseTemplate } from './parseTemplate'

export { cleanAnswer, coerce } from './coerce'
export type { FormElement, FormFieldConfig, TripWorkflowFormField }

/** A form as the carrier describes it: part of a document scheme or of a trip's task. */
export interface FormConfig {
  name: string | null
  /** The layout as XML, or the element tree that was parsed from it. */
  template?: string | FormElement<'Form'> | null
  fields?: readonly FormFieldConfig[] | null
  autosubmit?: boolean | null
}

/** A form that is built from its description when the driver opens it. */
export class TripWorkflowForm {
  /** Throws if the description is invalid. */
  static fromConfig({ name, template, fields, autosubmit }: FormConfig) {
    return new TripWorkflowForm(
      // A carrier that numbers its forms may send the name as a number.
      name == null ? null : String(name),
      typeof template === 'string' ? parseTemplate(template) : (template ?? null),
      (fields ?? []).map(buildField),
      autosubmit ?? false,
    )
  }

  private constructor(
    readonly name: string | null,
    readonly template: FormElement<'Form'> | null,
    readonly fields: readonly TripWorkflowFormField[],
    readonly autosubmit: boolean,
  ) {}

  /** Returns the initial values of the fields, which can depend on the context. */
  getInitialValues(context: object): Record<string, unknown> {
    return Object.fromEntries(
      this.fields.map(field => [field.name, field.getInitialValue(context)]),
    )
  }

  /** Returns the names of the required fields without an answer, and the messages by field. */
  validateResponses(typed: FormValues) {
    const answers = { ...typed }
    for (const { name, type } of this.fields)
      if (name in typed) answers[name] = cleanAnswer(typed[name], type)
    const missing: string[] = []
    const errors: Record<string, string> = {}
    for (const { name, required, validator } of this.fields) {
      const answer = answers[name]
      if (required && isEmpty(answer)) missing.push(name)
      const error = validator(answer, answers)
      if (error) errors[name] = error
    }
    return { missing, errors }
  }
}
