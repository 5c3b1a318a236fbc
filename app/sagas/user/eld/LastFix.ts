import { MilesToKm } from 'app/core/units'
import type { EldState } from 'app/reducers/eld'

/** The last position is used up to this distance and age. */
const maxKm = 5 * MilesToKm
const maxAgeMs = 600_000

/**
 * Tracks the age of the last position, and how far the truck has driven since, by the module's
 * odometer.
 */
export class LastFix {
  private time = 0
  private odometer: number | null = null
  private odoAtFix: number | null = null

  renew() {
    this.time = Date.now()
    this.odoAtFix = this.odometer
  }

  readOdometer({ odometer, odoAtFixLoss }: EldState['deviceLocation']) {
    this.odometer = odometer ?? this.odometer
    // The phone may have found a position after the module lost its own.
    if (odoAtFixLoss !== null) this.odoAtFix = Math.max(this.odoAtFix ?? 0, odoAtFixLoss)
  }

  forgetOdometer() {
    this.odometer = null
  }

  /** Returns the distance from the last position in km, or null if the odometer is unknown. */
  getDistance() {
    this.odoAtFix ??= this.odometer
    if (this.odometer === null || this.odoAtFix === null) return null
    return Math.round((this.odometer - this.odoAtFix) * 10) / 10
  }

  isUsable(km: number) {
    return km <= maxKm && Date.now() - this.time <= maxAgeMs
  }
}
