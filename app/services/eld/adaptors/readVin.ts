import { VIN } from 'app/models/vehicle/VIN'

/**
 * Reads the VIN that a module reports, and corrects a wrong check digit. `vin` is empty if there is
 * no valid VIN. `hadError` is true if the module has one, but with an error.
 */
export function readVin(text: string) {
  if (text === '' || text === '0'.repeat(17)) return { vin: '', hadError: false }
  const vin = new VIN(text)
  if (vin.isValid) return { vin: text, hadError: false }
  return { vin: vin.hasBadCheckDigit ? vin.fixCheckDigit().toString() : '', hadError: true }
}
