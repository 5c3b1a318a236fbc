/*
 * Composes form templates from small parts, each pairing a piece of XML with the fields that it
 * fills. Leaf helpers make one control, row and showIf wrap several parts in a View, and
 * createForm joins the parts of each page, then the pages, into one Form element. Every tag is
 * written by element, which escapes attribute values but inserts content as it is. The functions
 * keep no state, so a part can be reused in several forms.
 */
import type { FormConfig, FormFieldConfig } from 'app/models/forms/TripWorkflowForm'

/** A part of a form's template, with the fields that it fills. */
export interface Part {
  xml: string
  /**
   * Can be empty, as for plain text, and can repeat a name until createForm removes duplicates.
   */
  fields: readonly FormFieldConfig[]
}

/**
 * An undefined value leaves the attribute out, while false and 0 are written.
 */
type Attributes = Record<string, string | number | boolean | undefined>
/**
 * Leaves out name and type because helpers spread this object after setting them, so a caller
 * could otherwise replace them by accident.
 */
type Field = Omit<FormFieldConfig, 'name' | 'type'>
type Validator = readonly [string, ...unknown[]]

/**
 * Needs an entry for each character that the pattern in element matches, or "undefined" would be
 * written. A raw line break in an attribute would be read as a space by an XML parser, so it
 * becomes a character reference.
 */
const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '"': '&quot;', '\n': '&#10;' }

/**
 * The content must already be XML. Text from callers belongs in the attributes, where it is
 * escaped.
 */
function element(tag: string, attributes: Attributes, content = '') {
  const written = Object.entries(attributes).flatMap(([name, value]) =>
    value === undefined
      ? []
      : ` ${name}="${String(value).replace(/[&<"\n]/g, character => escapes[character])}"`,
  )
  return `<${tag}${written.join('')}>${content}</${tag}>`
}

const join = (parts: readonly Part[]): Part => ({
  xml: parts.map(part => part.xml).join(''),
  fields: parts.flatMap(part => part.fields),
})

interface FormOptions {
  title?: string
  icon?: string
  autosubmit?: boolean
}

export function createForm(
  name: string,
  { title = name, icon, autosubmit = false }: FormOptions,
  ...pages: readonly Part[][]
): FormConfig {
  const { xml, fields } = join(
    pages.map((parts, index) => {
      // Keeps the page's fields and replaces only its XML. Page numbers start at 1.
      const page = join(parts)
      return { ...page, xml: element('Page', { pageNumber: index + 1 }, page.xml) }
    }),
  )
  const template = element('Form', { title, icon, totalPages: pages.length }, xml)
  // Boxes that answer the same question share its field.
  const byName = new Map(fields.map(field => [field.name, field]))
  // A Map keeps a repeated key at its first position but with its last value, so the last box of a
  // question defines the field and the first one its place.
  return { name, autosubmit, template, fields: [...byName.values()] }
}

export const say = (value: string): Part => ({ xml: element('Text', { value }), fields: [] })

/** Any other control. */
export const control = (
  tag: string,
  look: Attributes & { name: string },
  type = 'text',
  field: Field = {},
): Part => ({ xml: element(tag, look), fields: [{ name: look.name, type, ...field }] })

/** Shows the parts only while the field has a value that isn't false. */
export function showIf(name: string, ...parts: Part[]): Part {
  // The condition exists only in the XML; the fields are listed as if they were always shown.
  const { xml, fields } = join(parts)
  return { xml: element('View', { hideOnFalseyFieldValue: name }, xml), fields }
}

/** Shows the parts side by side. */
export function row(...parts: Part[]): Part {
  const { xml, fields } = join(parts)
  return {
    xml: element('View', { direction: 'row', borderWidth: 0, paddingVertical: 4 }, xml),
    fields,
  }
}

/** Fills the field with the value that the phone has at this path. */
export const from = (path: string) => `\${${path}}`

/** A text field. */
export const text = (
  name: string,
  title: string,
  field: Field = {},
  look: Attributes = {},
): Part => ({
  xml: element('TextInput', { name, title, ...look }),
  fields: [{ name, type: 'text', ...field }],
})

/**
 * The caller's field comes last, so it can turn off required or replace the validator as a whole.
 */
export const number = (name: string, title: string, field: Field = {}, type = 'float'): Part => ({
  xml: element('TextInput', { name, title, keyboardType: 'numeric' }),
  fields: [{ name, type, required: true, validator: atLeastZero(title), ...field }],
})

export const flag = (name: string, text: string): Part => ({
  xml: element('Switch', { name, text, selectedColor: 'gold', onColor: 'green' }),
  fields: [{ name, type: 'bool' }],
})

/** A box to check. Several boxes with the same name answer one question. */
export const box = (
  name: string,
  text: string,
  value = 'true',
  field: Partial<FormFieldConfig> = {},
): Part => ({
  xml: element('Checkbox', { name, text, value, selectedColor: 'gold' }),
  fields: [{ name, type: value === 'true' ? 'bool' : 'text', ...field }],
})

/**
 * The mode also serves as the field's type and in the placeholder, such as "Select date".
 */
export const time = (
  name: string,
  title: string,
  mode: 'date' | 'time',
  field: Field = {},
  look: Attributes = {},
): Part => ({
  xml: element('DateTimePicker', { name, title, mode, placeholder: `Select ${mode}`, ...look }),
  fields: [{ name, type: mode, required: true, ...field }],
})

export const pick = (
  name: string,
  title: string,
  options: Record<string, string>,
  field: Field = {},
): Part => {
  // Items follow the order of the object's keys, but labels that look like whole numbers would
  // move to the front.
  const items = Object.entries(options).map(([label, value]) =>
    element('Picker.Item', { label, value }),
  )
  return {
    xml: element('Picker', { name, title }, element('Picker.items', {}, items.join(''))),
    fields: [{ name, type: 'text', ...field }],
  }
}

export const ascii = (title: string): Validator => [
  'ascii',
  `${title} must contain ascii characters only.`,
]

/** Requires printable characters and a certain length. */
export function sized(title: string, min: number, max: number): Validator {
  // Lengths 2 and 2 give "2", 4 and 60 give "between 4 and 60", and 0 and 8 give "at most 8".
  const size = min === max ? `${min}` : min > 0 ? `between ${min} and ${max}` : `at most ${max}`
  const message = `${title} must be ${size} characters.`
  return ['all', [['min_length', min, message], ['max_length', max, message], ascii(title)]]
}

export const atLeastZero = (title: string): Validator => [
  'all',
  [
    ['number', `${title} must be a number.`],
    ['min_value', 0, `${title} cannot be negative.`],
  ],
]
