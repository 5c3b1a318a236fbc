import { sleep } from './sleep'

/** Less than the eye notices, even on a slow phone that is late. */
const sliceMs = 8

/** Cuts long work into slices, between which the screen answers. */
export class Slices {
  private end = performance.now() + sliceMs

  /** To be asked after each small step: then it is time to `rest`. */
  get isOver() {
    return performance.now() > this.end
  }

  async rest() {
    await sleep(0)
    this.end = performance.now() + sliceMs
  }
}
