export interface PhonePosition {
  latitude: number
  longitude: number
}

/** Where the phone is, as far as it can tell without much power. */
export interface Positioning {
  /** Tells a position at most every second, none older than 20 seconds. The result ends it. */
  watch(listener: {
    onPosition(position: PhonePosition): void
    onError(error: Error): void
  }): () => void
}
