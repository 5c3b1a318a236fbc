/**
 * Finds the items between two distances from the end of the list, or at least the first item. The
 * result contains the items from `from` up to `to`, but not `to` itself. They start `reach` before
 * the end, and the items after them have the height `below`.
 */
export function findNear<Item>(
  items: readonly Item[],
  getHeight: (item: Item) => number,
  [nearest, farthest]: readonly [number, number],
) {
  let [from, to, below, reach] = [items.length, items.length, 0, 0]
  while (from > 0 && reach <= farthest) {
    from--
    reach += getHeight(items[from]!)
    if (reach >= nearest || from === 0) continue
    to = from
    below = reach
  }
  return { from, to, below, reach }
}
