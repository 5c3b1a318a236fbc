import type { Page } from 'playwright-core'

/**
 * Returns controls that can't be scrolled into view and pressed, that have no name for a screen
 * reader, or that the keyboard can't reach. Also returns texts that are cut off or overlap others.
 */
export const findReachFaults = (page: Page) =>
  page.evaluate(() => {
    const faults = new Set<string>()
    const root = document.querySelector('#root')!
    const tolerance = 2

    const isShown = (element: Element) =>
      !element.closest('[inert], [aria-hidden="true"]') &&
      element.checkVisibility({ visibilityProperty: true, opacityProperty: true })
    const ancestors = (element: Element): Element[] =>
      element.parentElement && element !== root
        ? [element.parentElement, ...ancestors(element.parentElement)]
        : []
    const scrolls = (element: Element) => /auto|scroll/.test(getComputedStyle(element).overflow)
    const describe = (element: Element) =>
      (element.getAttribute('aria-label') ?? (element.textContent || element.tagName)).slice(0, 60)

    const controls = root.querySelectorAll<HTMLElement>(
      'a, button, input, textarea, [tabindex="0"], [role="button"], [role="radio"], [role="checkbox"]',
    )
    for (const control of controls) {
      const isOff = control.matches(':disabled, [aria-disabled="true"], [role="article"]')
      if (isOff || !isShown(control) || scrolls(control)) continue
      const name = describe(control)
      const label =
        control.getAttribute('aria-label') ||
        control.getAttribute('placeholder') ||
        control.textContent
      if (!label?.trim()) faults.add(`a ${control.tagName} has no name`)
      if (control.tabIndex < 0) faults.add(`"${name}" is out of the keyboard's reach`)

      const frames = ancestors(control).filter(scrolls)
      const offsets = frames.map(({ scrollTop, scrollLeft }) => [scrollTop, scrollLeft])
      for (const frame of frames) {
        const box = control.getBoundingClientRect()
        const area = frame.getBoundingClientRect()
        frame.scrollTop += (box.top + box.bottom - area.top - area.bottom) / 2
        frame.scrollLeft += (box.left + box.right - area.left - area.right) / 2
      }
      // Use the first rectangle, because a link in a text can start at the end of a line.
      const [{ left, right, top, bottom }] = control.getClientRects()
      const hit = document.elementFromPoint((left + right) / 2, (top + bottom) / 2)
      // A field that only shows its text lets the button around it handle presses.
      const isPassive = getComputedStyle(control).pointerEvents === 'none'
      if (!hit || !(control.contains(hit) || (isPassive && hit.contains(control)))) {
        faults.add(`"${name}" lies below ${hit ? `"${describe(hit)}"` : 'the edge'}`)
      } else if (left < -tolerance || right > innerWidth + tolerance) {
        faults.add(`"${name}" leaves the window`)
      }
      frames.forEach((frame, index) => {
        ;[frame.scrollTop, frame.scrollLeft] = offsets[index]
      })
    }

    const seen: { text: string; owner: Element; frame?: Element; lines: DOMRect[] }[] = []
    const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode.textContent!.trim().slice(0, 60)
      const element = texts.currentNode.parentElement!
      if (!text || element.closest('svg') || !isShown(element)) continue
      const range = document.createRange()
      range.selectNodeContents(texts.currentNode)
      // Fonts leave room above and below the letters.
      let lines = Array.from(
        range.getClientRects(),
        ({ x, y, width, height }) => new DOMRect(x, y + 0.15 * height, width, 0.7 * height),
      )
      // A space at the end of a line extends beyond the element.
      const blank = Number.parseFloat(getComputedStyle(element).fontSize) / 3
      for (const clip of [element, ...ancestors(element)]) {
        const area = clip.getBoundingClientRect()
        if (scrolls(clip)) {
          lines = lines.filter(({ top, bottom }) => top >= area.top && bottom <= area.bottom)
          break
        }
        // Text may be cut off with an ellipsis, because the driver can read all of it elsewhere.
        if (getComputedStyle(clip).textOverflow === 'ellipsis') {
          lines = lines
            .filter(({ top }) => top < area.bottom)
            .map(
              ({ x, y, right, height }) =>
                new DOMRect(x, y, Math.min(right, area.right) - x, height),
            )
          continue
        }
        const isControl = clip.matches('button, [role="button"], [role="radio"], [role="checkbox"]')
        if (!isControl && getComputedStyle(clip).overflow === 'visible') continue
        const over = lines.map(({ left, right, top, bottom }) =>
          Math.max(
            area.left - left,
            right - blank - area.right,
            area.top - top,
            bottom - area.bottom,
          ),
        )
        if (Math.max(...over) > tolerance) {
          faults.add(`"${text}" is cut by ${Math.round(Math.max(...over))}`)
          break
        }
      }
      let owner = element
      while (getComputedStyle(owner).display === 'inline') owner = owner.parentElement!
      seen.push({ text, owner, frame: ancestors(owner).find(scrolls), lines })
    }
    const overlap = (a: DOMRect, b: DOMRect) =>
      Math.min(a.right, b.right) - Math.max(a.left, b.left) > 4 &&
      Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top) > 6
    seen.forEach(({ text, owner, frame, lines }, index) => {
      for (const other of seen.slice(index + 1)) {
        // Elements may cover a scrolling area, because the area has room for them at its end.
        if (owner === other.owner || frame !== other.frame) continue
        if (lines.some(line => other.lines.some(otherLine => overlap(line, otherLine)))) {
          faults.add(`"${text}" stands on "${other.text}"`)
        }
      }
    })
    return [...faults]
  })
