export interface PhonePosition {
  latitude: number
  longitude: number
  /** When the position was measured, in ms since the epoch. */
  time?: number
}

export const maxAgeMs = 20_000

/** Reports where the phone is, as far as it knows without using much power. */
export interface Positioning {
  /**
   * Reports a position about every second. The first one can be up to `maxAgeMs` old. Call the
   * result to stop this.
   */
  watch(listener: {
    onPosition(position: PhonePosition): void
    onError(error: Error): void
    /**
     * Locates the phone to within a few meters, even in the background, whatever power that takes.
     */
    isExact?: boolean
  }): () => void
}
