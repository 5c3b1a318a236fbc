/*
 * Digs the app's store out of React's internal fiber tree, starting at the root element, so that
 * tests can read the state through a handle.
 */
import type { Store } from 'app/store'
import type { JSHandle, Page } from 'playwright-core'

interface Fiber {
  memoizedProps?: { store?: Store }
  child: Fiber | null
  sibling: Fiber | null
}

/** Waits until the page's app is running, and returns its store, which only React knows. */
export async function findStore(page: Page): Promise<JSHandle<Store>> {
  const store = await page.waitForFunction(() => {
    const root = document.querySelector('#root')!
    const key = Object.keys(root).find(name => name.startsWith('__reactContainer'))!
    const search = (fiber: Fiber | null): Store | undefined =>
      fiber
        ? (fiber.memoizedProps?.store ?? search(fiber.child) ?? search(fiber.sibling))
        : undefined
    const store = search((root as unknown as Record<string, Fiber>)[key])
    // A falsy result makes `waitForFunction` try again, so a store that isn't mounted yet or is
    // still loading only prolongs the wait.
    return store?.getState().app.loadingState.name === 'RUNNING' && store
  })
  return store as JSHandle<Store>
}
