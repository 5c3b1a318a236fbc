import { MilesToKm } from 'app/core/units'
import type { EldState } from 'app/reducers/eld'

/** So far, or so long, the last position stands for those that are missing. */
const maxKm = 5 * MilesToKm
const maxAgeMs = 600_000

/** How far back the last position is, by the phone's clock and by the odometer of the module. */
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
    // The phone may have had a position since.
    if (odoAtFixLoss !== null) this.odoAtFix = Math.max(this.odoAtFix ?? 0, odoAtFixLoss)
  }

  forgetOdometer() {
    this.odometer = null
  }

  /** In km, or null. */
  getDistance() {
    this.odoAtFix ??= this.odometer
    if (this.odometer === null || this.odoAtFix === null) return null
    return Math.round((this.odometer - this.odoAtFix) * 10) / 10
  }

  isUsable(km: number) {
    return km <= maxKm && Date.now() - this.time <= maxAgeMs
  }
}
