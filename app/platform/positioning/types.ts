export interface PhonePosition {
  latitude: number
  longitude: number
  /** When it was measured, in milliseconds. */
  time?: number
}

export const maxAgeMs = 20_000

/** Where the phone is, as far as it can tell without much power. */
export interface Positioning {
  /** Tells a position about every second, at first perhaps one up to `maxAgeMs` old. The result ends it. */
  watch(listener: {
    onPosition(position: PhonePosition): void
    onError(error: Error): void
    /** To some metres and also in the background, whatever power that takes. */
    isExact?: boolean
  }): () => void
}
