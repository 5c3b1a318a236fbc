/** Sorts lanes by weight, and returns the lightest first. */
export class LaneHeap {
  /**
   * Both arrays describe the same entries by index, so every move has to change both. No weight is
   * greater than those of its children.
   */
  private readonly weights: number[] = []
  private readonly lanes: number[] = []

  push(weight: number, lane: number) {
    const { weights, lanes } = this
    let index = weights.length
    while (index > 0) {
      const parent = (index - 1) >> 1
      if (weights[parent] <= weight) break
      weights[index] = weights[parent]
      lanes[index] = lanes[parent]
      index = parent
    }
    weights[index] = weight
    lanes[index] = lane
  }

  pop(): number | undefined {
    const { weights, lanes } = this
    const top = lanes[0]
    const weight = weights.pop()
    const lane = lanes.pop()
    const { length } = weights
    // Compares with undefined because 0 is a valid weight.
    if (weight === undefined || length === 0) return top
    let index = 0
    while (true) {
      let child = 2 * index + 1
      // The lighter child has to move up, or it would end up below a heavier one. Popping from
      // weights 1, 3, 2, 5 lifts the 2, puts the 5 in its place and leaves 2, 3, 5.
      if (child + 1 < length && weights[child + 1] < weights[child]) child++
      if (child >= length || weights[child] >= weight) break
      weights[index] = weights[child]
      lanes[index] = lanes[child]
      index = child
    }
    weights[index] = weight
    lanes[index] = lane!
    return top
  }
}
