/**
 * Finds the items between two distances from the end of the list, or at least the first item.
 * Returns their range, which excludes `to`. `reach` is the distance from their start to the end of
 * the list, and `below` is the height of the items after them.
 */
export function findNear<Item>(
  items: readonly Item[],
  getHeight: (item: Item) => number,
  [nearest, farthest]: readonly [number, number],
) {
  let [from, to, below, reach] = [items.length, items.length, 0, 0]
  while (from > 0 && reach <= farthest) {
    from--
    reach += getHeight(items[from])
    if (reach >= nearest || from === 0) continue
    to = from
    below = reach
  }
  return { from, to, below, reach }
}
