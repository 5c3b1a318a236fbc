export interface Fonts {
  /** Text can name the face from then on; the promise settles when it is drawn in it. */
  load(name: string, file: number): Promise<void>
}
