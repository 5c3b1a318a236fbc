/** Whether there is a network; the back-end may be out of reach all the same. */
export interface Connectivity {
  isOnline(): Promise<boolean>
  /** The result ends it. */
  listen(onChange: (isOnline: boolean) => void): () => void
}
