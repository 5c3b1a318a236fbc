/*
 * Makes a single pass inside the browser: it first collects the font families that have loaded,
 * then walks the text nodes under `#root` and compares each one with those families and with the
 * window's edges. An empty list means that no fault was found.
 */
import type { Page } from 'playwright-core'

/** Returns texts that are cut off by the window, lack a glyph, or have a font that isn't ours. */
export const findLookFaults = (page: Page) =>
  page.evaluate(() => {
    const ownFaces = new Set<string>()
    for (const { family, status } of document.fonts) {
      if (status === 'loaded') ownFaces.add(family.replaceAll('"', ''))
    }
    // Looks at the element and then its ancestors, because a text in a sideways scrolling area may
    // lie outside the window.
    const scrollsSideways = (element: Element | null): boolean =>
      element !== null &&
      (getComputedStyle(element).overflowX === 'auto' || scrollsSideways(element.parentElement))

    const faults: string[] = []
    const texts = document.createTreeWalker(document.querySelector('#root')!, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode.textContent ?? ''
      const element = texts.currentNode.parentElement!
      const face = getComputedStyle(element).fontFamily.split(',')[0].replaceAll('"', '')
      const { left, right } = element.getBoundingClientRect()
      if (text === '?') faults.push('a glyph is missing')
      if (text.trim() && !ownFaces.has(face)) faults.push(`"${text}" stands in ${face}`)
      if ((left < 0 || right > innerWidth) && !scrollsSideways(element)) {
        faults.push(`"${text}" leaves the window`)
      }
    }
    return faults
  })
