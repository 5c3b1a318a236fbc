/*
 * Turns the XML layout of a form into a tree of plain, typed elements. The XML first becomes a
 * DOM, then `buildElement` walks it from the root down, looks up each tag in `elementTypes` and
 * converts the attribute texts with the readers listed there. The static types derive from the
 * same table, so an edit to it changes both the checks at run time and what the compiler expects.
 * The first mismatch throws, so a caller gets a whole tree or none.
 */
import { DOMParser, type Element } from '@xmldom/xmldom'
import { assert } from 'app/core/assert'
import { type ElementType, elementTypes } from './elementTypes'

type Types = typeof elementTypes
type Tag = keyof Types

type Slots<T extends Tag> = Types[T] extends { slots: readonly (infer S extends string)[] }
  ? S
  : never

/**
 * Mirrors the result of `buildElement`: a required attribute is never null, an omitted optional
 * one is null rather than undefined, and a slot holds a list of elements.
 */
type Attributes<T extends Tag> = {
  readonly [K in keyof Types[T]['required']]: NonNullable<Read<Types[T]['required'][K]>>
} & {
  readonly [K in keyof Types[T]['optional']]: Read<Types[T]['optional'][K]> | null
} & { readonly [K in Slots<T>]: readonly FormElement[] }

type Read<F> = F extends (text: string) => infer R ? R : never

/** An element of a form's template. `FormElement` without a tag can be any element. */
export type FormElement<T extends Tag = Tag> = {
  /**
   * Indexing the mapped type by `T` gives a union with one member per tag, so a check of `tagName`
   * also narrows `attributes`.
   */
  [K in T]: {
    readonly tagName: K
    readonly isContainer: boolean
    readonly attributes: Attributes<K>
    readonly children: readonly FormElement[]
  }
}[T]

/** Parses the template of a form. Throws at the first error. */
export function parseTemplate(xml: string): FormElement<'Form'> {
  const root = buildElement(parseXml(xml))
  assert(root.tagName === 'Form', 'root element must be a Form')
  return root
}

function buildElement(node: Element): FormElement {
  const { tagName } = node
  // Only own keys count, since a tag such as `constructor` would otherwise find a value on the
  // prototype.
  assert(Object.hasOwn(elementTypes, tagName), `unsupported element type=${tagName}`)
  const type: ElementType = elementTypes[tagName as Tag]

  const children: FormElement[] = []
  const slots: Record<string, FormElement[]> = {}
  for (const child of getChildElements(node)) {
    // Inside `A`, a child `A.b` is no element of its own: it fills the slot `b` with its children.
    if (child.tagName.startsWith(`${tagName}.`)) {
      const slot = child.tagName.slice(tagName.length + 1)
      assert(type.slots?.includes(slot), `slot=${child.tagName} is not recognized`)
      assert(child.attributes.length === 0, `no attributes are supported on slot=${child.tagName}`)
      slots[slot] = getChildElements(child).map(buildElement)
    } else {
      children.push(buildElement(child))
    }
  }

  const attributes = { ...readAttributes(node, type), ...slots }
  // An omitted attribute is null here and an omitted slot undefined; the loose comparison catches
  // both. An empty slot passes as an empty list.
  for (const name of [...Object.keys(type.required), ...(type.slots ?? [])]) {
    assert(attributes[name] != null, `${name} is required on element type=${tagName}`)
  }
  const isContainer = type.isContainer ?? false
  assert(isContainer || children.length === 0, 'non-container cannot have children')
  return { tagName, isContainer, attributes, children } as unknown as FormElement
}

function readAttributes(node: Element, { required, optional }: ElementType) {
  const readers = { ...required, ...optional }
  const attributes: Record<string, unknown> = {}
  for (const name in readers) attributes[name] = null
  for (const { name, value } of Array.from(node.attributes)) {
    assert(
      Object.hasOwn(readers, name),
      `unsupported attribute=${name} on element type=${node.tagName}`,
    )
    attributes[name] = readers[name](value)
  }
  return attributes
}

/** Returns the child elements of a node. Throws if it contains anything else except whitespace. */
function getChildElements(node: Element) {
  return Array.from(node.childNodes).filter((child): child is Element => {
    const { nodeType, ELEMENT_NODE, TEXT_NODE, nodeName } = child
    if (nodeType === ELEMENT_NODE) return true
    // Comments and CDATA sections have other node types, so they are rejected too.
    assert(nodeType === TEXT_NODE, `unsupported node=${nodeName}`)
    const text = child.nodeValue?.trim()
    assert(!text, `text nodes are not supported, invalid value=${text}`)
    return false
  })
}

/** Throws even if the parser would only log a warning. */
function parseXml(xml: string) {
  let fault = ''
  const onError = (_level: string, message: string) => {
    fault ||= message
    throw message
  }
  try {
    const parser = new DOMParser({ locator: false, onError })
    return parser.parseFromString(xml, 'text/xml').documentElement!
  } catch (error) {
    // Only use the message from `onError`, because the parser wraps it in a longer one.
    throw new Error(fault, { cause: error })
  }
}
