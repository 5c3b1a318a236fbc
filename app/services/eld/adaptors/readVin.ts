import { VIN } from 'app/models/vehicle/VIN'

/** Empty without a VIN; `hadError` tells that the module has one with a fault. */
export function readVin(text: string) {
  if (text === '' || text === '0'.repeat(17)) return { vin: '', hadError: false }
  const vin = new VIN(text)
  if (vin.isValid) return { vin: text, hadError: false }
  return { vin: vin.hasBadCheckDigit ? vin.fixCheckDigit().toString() : '', hadError: true }
}
