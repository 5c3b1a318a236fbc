import { useState } from 'react'

/**
 * Remembers the item that the driver picked from a list. It stays picked as long as the list
 * contains it, even if it moves. A slow search can bring other items, or the same items with newer
 * data.
 */
export function usePick<Item>(items: readonly Item[], getKey: (item: Item) => unknown) {
  const [last, setLast] = useState<Item | null>(null)
  const picked = last && (items.find(item => getKey(item) === getKey(last)) ?? null)
  if (picked !== last) setLast(picked)
  return {
    picked,
    /** Picks the item. If it is already picked, clears the choice. */
    toggle: (item: Item) => setLast(item === picked ? null : item),
    clear: () => setLast(null),
  }
}
