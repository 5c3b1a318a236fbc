import { assert } from 'app/core/assert'
import type { Validator } from 'app/core/forms'
import { getValueForKeyPath } from 'app/core/keyPath'
import { all, optional, required as requiredValidator } from '../validators'
import { buildValidator, type ValidatorConfig } from './buildValidator'
import { coerce } from './coerce'

export interface FormFieldConfig {
  name: string
  /** One of the types that `coerce` knows. */
  type: string
  required?: boolean | null
  default?: string | null
  /** A text in which "${path}" stands for a value of the context. For an object, just the path. */
  autofill?: string | null
  validator?: ValidatorConfig | null
}

export interface TripWorkflowFormField {
  readonly name: string
  readonly type: string
  readonly required: boolean
  readonly validator: Validator
  readonly getInitialValue: (context: object) => unknown
}

export function buildField(config: FormFieldConfig): TripWorkflowFormField {
  const { name, type, default: defaultValue, autofill, validator } = config
  assert(name, 'fields require a name')
  assert(type, 'fields require a type')
  const required = config.required ?? false
  const validators = validator ? [buildValidator(validator)] : []
  return {
    name,
    type,
    required,
    validator: required ? all([requiredValidator(), ...validators]) : optional(all(validators)),
    getInitialValue: context => {
      const fill = type === 'object_ref' ? getValueForKeyPath : fillIn
      const value = autofill ? fill(context, autofill) : null
      return coerce(value, type) ?? coerce(defaultValue, type)
    },
  }
}

/** Fills values of the context into the template. Returns null if the context has none of them. */
function fillIn(context: object, template: string): string | null {
  let isFilled = !template.includes('${')
  const text = template.replace(/\$\{([^}]*)\}/g, (_, path: string) => {
    const value = getValueForKeyPath(context, path.trim()) ?? null
    if (value !== null) isFilled = true
    return String(value ?? '')
  })
  return isFilled ? text : null
}
