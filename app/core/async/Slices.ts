import { sleep } from './sleep'

/** Too short to notice, even if a slow phone exceeds it. */
const sliceMs = 8

/** Splits long work into slices, so that the screen can respond between them. */
export class Slices {
  private end = performance.now() + sliceMs

  /** Check this after each small step. If it's true, call `rest`. */
  get isOver() {
    return performance.now() > this.end
  }

  async rest() {
    await sleep(0)
    this.end = performance.now() + sliceMs
  }
}
