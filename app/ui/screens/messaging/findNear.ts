/**
 * Which items lie between two distances from the end, at least the first of all: those from one position
 * up to another. They begin `reach` before the end, and those after them take the room `below`.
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
