import type { Store } from 'app/store'
import type { JSHandle, Page } from 'playwright-core'

interface Fiber {
  memoizedProps?: { store?: Store }
  child: Fiber | null
  sibling: Fiber | null
}

/** The store of the running application, for what only a truck or the back-end could bring about. */
export const findStore = (page: Page): Promise<JSHandle<Store>> =>
  page.evaluateHandle(() => {
    const root = document.querySelector('#root')!
    const key = Object.keys(root).find(name => name.startsWith('__reactContainer'))!
    const search = (fiber: Fiber | null): Store | undefined =>
      fiber
        ? (fiber.memoizedProps?.store ?? search(fiber.child) ?? search(fiber.sibling))
        : undefined
    return search((root as unknown as Record<string, Fiber>)[key])!
  })
