import type { FormValues } from 'app/core/forms'
import type { FormElement } from './TripWorkflowForm'
import { readFlag } from './TripWorkflowForm/coerce'

/** What determines which elements of a form are shown. */
interface Display {
  values: FormValues
  /** The fields with a valid initial value. The template can only hide or lock these. */
  validFields: ReadonlySet<string>
}

type Hiding = Pick<
  FormElement<'View'>['attributes'],
  'hideOnTruthyFieldValue' | 'hideOnFalseyFieldValue'
>

/**
 * Returns true if the value of a field hides the view. A field that doesn't exist hides nothing.
 */
export function isViewHidden(
  { hideOnTruthyFieldValue: truthy, hideOnFalseyFieldValue: falsey }: Hiding,
  values: FormValues,
) {
  // Any text counts as true here, even "no".
  if (truthy && truthy in values) return Boolean(values[truthy])
  if (falsey && falsey in values) return !values[falsey] || readFlag(values[falsey]) === false
  return false
}

/** Returns the fields that the driver can see, and the element that shows each one. */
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

/** Returns true if the field is shown, but can't be changed. */
export const isLockedField = (
  element: { name: string; displayMode?: string | null },
  validFields: ReadonlySet<string>,
) => element.displayMode === 'uneditable' && validFields.has(element.name)

/** Returns all fields of the elements, whether they are shown or not. */
export const listFields = (elements: readonly FormElement[]): Fields =>
  elements.flatMap(({ tagName, attributes, children }) =>
    'name' in attributes ? [[attributes.name, tagName]] : listFields(children),
  )

/** Returns the title that each field has on the screen. */
export const listTitles = (
  elements: readonly FormElement[],
): readonly [field: string, title: string][] =>
  elements.flatMap(({ tagName, attributes, children }) => {
    if (!('name' in attributes)) return listTitles(children)
    const title = tagName === 'Switch' ? attributes.text : 'title' in attributes && attributes.title
    return title ? [[attributes.name, title]] : []
  })

/** Returns the fields whose default is the value of another field, with the name of that field. */
export const listDefaultSources = (
  elements: readonly FormElement[],
): readonly [field: string, source: string][] =>
  elements.flatMap(({ attributes, children }) => {
    if (!('name' in attributes)) return listDefaultSources(children)
    const source = 'defaultValueFromField' in attributes && attributes.defaultValueFromField
    return source ? [[attributes.name, source]] : []
  })

/**
 * Returns true if the field is the last one in a ring of fields that copy their defaults from each
 * other. This field keeps its value until the driver changes one of them. Otherwise, they would
 * copy forever.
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

/** Returns the text fields in the order in which the return key moves through them. */
export const listTextInputs = (elements: readonly FormElement[]): readonly FormElement[] =>
  elements.flatMap(element =>
    element.tagName === 'TextInput' ? [element] : listTextInputs(element.children),
  )

/** Returns the next text field for the return key, skipping those that can't take the focus. */
export const findNextInput = (
  inputs: readonly FormElement[],
  from: FormElement,
  canTakeFocus: (input: FormElement) => boolean,
) => inputs.slice(inputs.indexOf(from) + 1).find(canTakeFocus)
