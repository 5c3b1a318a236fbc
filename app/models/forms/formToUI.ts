import { assert } from 'app/core/assert'
import type { FormElement, TripWorkflowForm } from './TripWorkflowForm'

/** A page of a form, as described by the template. */
export interface FormPage {
  readonly title: string | null
  readonly icon: string | null
  readonly elements: readonly FormElement[]
}

/** Returns all pages of a form, whatever its `totalPages` says. Throws if there are none. */
export function formToUI({ template }: TripWorkflowForm): readonly FormPage[] {
  assert(template, 'Form does not have the node tree')
  assert(template.children.length > 0, 'Form must have at least one page.')
  return template.children.map(({ tagName, attributes, children }) => {
    assert(
      tagName === 'Page',
      `Form has a child node with a tag of ${tagName}, expected to be all pages.`,
    )
    return { title: attributes.pageTitle, icon: attributes.pageIcon, elements: children }
  })
}
