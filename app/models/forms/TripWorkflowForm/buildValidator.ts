/*
 * Turns a field's validator settings into a function that checks answers. `buildValidator` finds
 * the name in `builders` and calls that entry with the remaining arguments. Entries that hold
 * further settings call it again, so nesting can go to any depth.
 */
import { assert } from 'app/core/assert'
import type { Validator } from 'app/core/forms'
import * as validators from '../validators'

/** A validator's name, alone or followed by its arguments. */
export type ValidatorConfig = string | readonly [name: string, ...args: unknown[]]

type Message = string | null

const builders: Record<string, (...args: never[]) => Validator> = {
  all: (configs: ValidatorConfig[], message: Message) =>
    validators.all(configs.map(buildValidator), message),
  any: (configs: ValidatorConfig[], message: Message) =>
    validators.any(configs.map(buildValidator), message),
  number: validators.number,
  integer: validators.integer,
  regex: (pattern: string, message: Message) => validators.regex(new RegExp(pattern), message),
  text: validators.text,
  ascii: validators.ascii,
  monetary: validators.monetary,
  min_length: validators.minLength,
  max_length: validators.maxLength,
  min_value: validators.minValue,
  max_value: validators.maxValue,
  required: validators.required,
  equals: validators.equals,
  pick_field: (name: string, config: ValidatorConfig, message: Message) =>
    validators.pickField(name, buildValidator(config), message),
}

export function buildValidator(config: ValidatorConfig): Validator {
  const [name, ...args] = typeof config === 'string' ? [config] : config
  // Only own keys count; otherwise an inherited name such as "toString" would be accepted as a
  // validator.
  assert(Object.hasOwn(builders, name), `unsupported validator named=${name}`)
  // Arguments are passed by position: `['max_length', 3]` calls `maxLength(3)`, leaving the
  // message undefined.
  return builders[name](...(args as never[]))
}
