/** Reports whether there is a network. The backend may still be unreachable. */
export interface Connectivity {
  isOnline(): Promise<boolean>
  /** Call the result to stop listening. */
  listen(onChange: (isOnline: boolean) => void): () => void
}
