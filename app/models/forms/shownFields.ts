import type { FormValues } from 'app/core/forms'
import type { FormElement } from './TripWorkflowForm'
import { readFlag } from './TripWorkflowForm/coerce'

/** What decides on the display of a form's elements. */
interface Display {
  values: FormValues
  /** The fields that began with a valid value; those alone can be hidden or locked from the start. */
  validFields: ReadonlySet<string>
}

type Hiding = Pick<
  FormElement<'View'>['attributes'],
  'hideOnTruthyFieldValue' | 'hideOnFalseyFieldValue'
>

/** Whether a view is hidden, which a field that the form doesn't know never causes. */
export function isViewHidden(
  { hideOnTruthyFieldValue: truthy, hideOnFalseyFieldValue: falsey }: Hiding,
  values: FormValues,
) {
  // Any text counts as true here, even "no".
  if (truthy && truthy in values) return Boolean(values[truthy])
  if (falsey && falsey in values) return !values[falsey] || readFlag(values[falsey]) === false
  return false
}

/** The kind of control by the name of its field, for the fields that the driver can see. */
export function findShownFields(
  elements: readonly FormElement[],
  { values, validFields }: Display,
): Map<string, FormElement['tagName']> {
  const find = ({ tagName, attributes, children }: FormElement): Fields => {
    if (tagName === 'View' && isViewHidden(attributes, values)) return []
    if (!('name' in attributes)) return children.flatMap(find)
    const isHidden = isHiddenField(attributes, validFields)
    return isHidden ? [] : [[attributes.name, tagName]]
  }
  return new Map(elements.flatMap(find))
}

type Fields = readonly [name: string, tagName: FormElement['tagName']][]

export const isHiddenField = (
  element: { name: string; displayMode?: string | null },
  validFields: ReadonlySet<string>,
) => element.displayMode === 'hidden' && validFields.has(element.name)

/** The same for fields that are shown and can't be changed. */
export const isLockedField = (
  element: { name: string; displayMode?: string | null },
  validFields: ReadonlySet<string>,
) => element.displayMode === 'uneditable' && validFields.has(element.name)

/** All fields of the elements, shown or not. */
export const listFields = (elements: readonly FormElement[]): Fields =>
  elements.flatMap(({ tagName, attributes, children }) =>
    'name' in attributes ? [[attributes.name, tagName]] : listFields(children),
  )

/** What the fields are called on the screen. */
export const listTitles = (
  elements: readonly FormElement[],
): readonly [field: string, title: string][] =>
  elements.flatMap(({ tagName, attributes, children }) => {
    if (!('name' in attributes)) return listTitles(children)
    const title = tagName === 'Switch' ? attributes.text : 'title' in attributes && attributes.title
    return title ? [[attributes.name, title]] : []
  })

/** The fields that begin with what another one holds, with the name of that one. */
export const listDefaultSources = (
  elements: readonly FormElement[],
): readonly [field: string, source: string][] =>
  elements.flatMap(({ attributes, children }) => {
    if (!('name' in attributes)) return listDefaultSources(children)
    const source = 'defaultValueFromField' in attributes && attributes.defaultValueFromField
    return source ? [[attributes.name, source]] : []
  })

/**
 * Whether the field is the last of a ring of fields that follow each other. It keeps its value until
 * the driver changes one of them, or they would pass their values round for ever.
 */
export function holdsRing(
  field: string,
  sources: ReadonlyMap<string, string>,
  isChanged: (field: string) => boolean,
) {
  const ring = new Set<string>()
  let next: string | undefined = field
  while (next && !ring.has(next) && !isChanged(next)) {
    ring.add(next)
    next = sources.get(next)
  }
  return (
    next === field &&
    ring.size > 0 &&
    [...sources.keys()].findLast(name => ring.has(name)) === field
  )
}

/** The text fields in the order in which the return key leads through them. */
export const listTextInputs = (elements: readonly FormElement[]): readonly FormElement[] =>
  elements.flatMap(element =>
    element.tagName === 'TextInput' ? [element] : listTextInputs(element.children),
  )

/** Where the return key leads from a text field, past those that can't take the focus. */
export const findNextInput = (
  inputs: readonly FormElement[],
  from: FormElement,
  canTakeFocus: (input: FormElement) => boolean,
) => inputs.slice(inputs.indexOf(from) + 1).find(canTakeFocus)
