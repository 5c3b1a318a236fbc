/*
 * Copies the visible screen into a plain tree of tags, attributes, inline styles and texts, which
 * can be sent to another page and drawn again there.
 */
import type { Page } from 'playwright-core'

/** An element of the page, or a text. */
export type Drawn = string | DrawnElement

export interface DrawnElement {
  tag: string
  attributes: Record<string, string>
  style: Record<string, string>
  children: readonly Drawn[]
}

/** Returns what the driver sees, without screens that are hidden or covered. */
export const noteScreen = (page: Page) =>
  page.evaluate(() => {
    const note = (node: Node): Drawn => {
      if (!(node instanceof HTMLElement || node instanceof SVGElement)) return node.nodeValue ?? ''
      // Styles are noted separately because React takes them as an object, not as text.
      const attributes = [...node.attributes].filter(({ name }) => name !== 'style')
      return {
        tag: node.localName,
        attributes: Object.fromEntries(attributes.map(({ name, value }) => [name, value])),
        style: Object.fromEntries(
          [...node.style].map(name => [name, node.style.getPropertyValue(name)]),
        ),
        children: [...node.childNodes].map(note),
      }
    }
    const screens = [...document.querySelectorAll('[role=main]')].filter(
      screen => !screen.closest('[inert]') && screen.checkVisibility({ visibilityProperty: true }),
    )
    // The last visible screen in the document counts. There has to be one, as `note` fails on
    // undefined.
    return note(screens.at(-1)!) as DrawnElement
  })
