import { assert } from 'app/core/assert'
import type { FormElement, TripWorkflowForm } from './TripWorkflowForm'

/** A page of a form, as far as the template tells. */
export interface FormPage {
  readonly title: string | null
  readonly icon: string | null
  readonly elements: readonly FormElement[]
  /** The kind of control by the name of its field, in the order of the template. */
  readonly fields: ReadonlyMap<string, FormElement['tagName']>
}

/** The pages of a form, which counts as many as it has. Fails when there is nothing to show. */
export function getFormPages({ template }: TripWorkflowForm): readonly FormPage[] {
  assert(template, 'Form does not have the node tree')
  assert(template.children.length > 0, 'Form must have at least one page.')
  return template.children.map(page => {
    const { tagName, attributes, children } = page
    assert(
      tagName === 'Page',
      `Form has a child node with a tag of ${tagName}, expected to be all pages.`,
    )
    return {
      title: attributes.pageTitle,
      icon: attributes.pageIcon,
      elements: children,
      fields: new Map(
        listElements(children).flatMap(({ tagName, attributes }) =>
          'name' in attributes ? [[attributes.name, tagName]] : [],
        ),
      ),
    }
  })
}

const listElements = (elements: readonly FormElement[]): readonly FormElement[] =>
  elements.flatMap(element => [element, ...listElements(element.children)])
