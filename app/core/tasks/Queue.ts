interface Link<T> {
  item: T
  next?: Link<T>
}

/** A queue: first in, first out. Shifting a long array would move every element. */
export class Queue<T> {
  length = 0
  private first?: Link<T>
  private last?: Link<T>

  push(item: T) {
    const link = { item }
    if (this.last) this.last.next = link
    else this.first = link
    this.last = link
    this.length++
  }

  shift(): T | undefined {
    const link = this.first
    if (!link) return undefined
    this.first = link.next
    if (!link.next) this.last = undefined
    this.length--
    return link.item
  }
}
