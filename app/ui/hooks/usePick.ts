import { useState } from 'react'

/**
 * What the driver has picked from a list. It stays picked while the list has it, wherever it moves: a
 * search that ends late brings other items, or the same ones with newer data.
 */
export function usePick<Item>(items: readonly Item[], getKey: (item: Item) => unknown) {
  const [last, setLast] = useState<Item | null>(null)
  const picked = last && (items.find(item => getKey(item) === getKey(last)) ?? null)
  if (picked !== last) setLast(picked)
  return {
    picked,
    /** Picks the item, or takes the choice back. */
    toggle: (item: Item) => setLast(item === picked ? null : item),
    clear: () => setLast(null),
  }
}
