/** Gives what it holds in the order of its weight, the lightest first. */
export class Heap<T> {
  /**
   * A binary tree in an array: the children of index i are at 2i + 1 and 2i + 2, and no entry is
   * heavier than its children.
   */
  private readonly entries: { weight: number; value: T }[] = []

  push(weight: number, value: T) {
    const { entries } = this
    let index = entries.length
    // Heavier parents move down until the new entry fits. Pushing 1 onto weights 2, 4 moves the 2
    // to the end and gives 1, 4, 2.
    while (index > 0) {
      const parent = (index - 1) >> 1
      if (entries[parent]!.weight <= weight) break
      entries[index] = entries[parent]!
      index = parent
    }
    entries[index] = { weight, value }
  }

  pop(): T | undefined {
    const { entries } = this
    const top = entries[0]
    const last = entries.pop()
    // An empty heap returns undefined. If the last entry was the only one, it is also the top.
    if (!last || entries.length === 0) return top?.value
    let index = 0
    while (true) {
      let child = 2 * index + 1
      if (child + 1 < entries.length && entries[child + 1]!.weight < entries[child]!.weight) child++
      if (child >= entries.length || entries[child]!.weight >= last.weight) break
      entries[index] = entries[child]!
      index = child
    }
    entries[index] = last
    return top!.value
  }
}
