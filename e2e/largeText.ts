import type { BrowserContext, Page } from 'playwright-core'

interface Fiber {
  type: unknown
  memoizedProps?: { allowFontScaling?: boolean; maxFontSizeMultiplier?: number }
  return: Fiber | null
}

/**
 * Draws texts as on a phone with the text size set to 200 %. Some texts have a limit there that
 * browsers don't know, so it is looked up in React. The context has to be a mobile one.
 */
export const enlargeText = (context: BrowserContext | Page) =>
  context.addInitScript(() => {
    const systemScale = 2
    const findScale = (element: Element) => {
      const key = Object.keys(element).find(name => name.startsWith('__reactFiber'))!
      let fiber: Fiber | null = (element as unknown as Record<string, Fiber>)[key].return
      for (; fiber && typeof fiber.type !== 'string'; fiber = fiber.return) {
        const { allowFontScaling, maxFontSizeMultiplier } = fiber.memoizedProps ?? {}
        if (allowFontScaling === false) return 1
        if (maxFontSizeMultiplier) return Math.min(systemScale, maxFontSizeMultiplier)
      }
      return undefined
    }
    const adjust = () => {
      document.documentElement.style.setProperty('text-size-adjust', `${100 * systemScale}%`)
      for (const text of document.querySelectorAll<HTMLElement>('#root [dir="auto"]')) {
        const scale = findScale(text)
        const size = scale ? `${100 * scale}%` : ''
        if (text.style.getPropertyValue('text-size-adjust') === size) continue
        text.style.setProperty('text-size-adjust', size)
      }
    }
    addEventListener('DOMContentLoaded', () =>
      new MutationObserver(adjust).observe(document.body, { childList: true, subtree: true }),
    )
  })
