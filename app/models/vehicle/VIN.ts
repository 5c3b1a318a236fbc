// The value of a letter or digit in the checksum is its position here, modulo 10.
const VALUES = '0123456789.ABCDEFGH..JKLMN.P.R..STUVWXYZ'
const WEIGHTS = [8, 7, 6, 5, 4, 3, 2, 10, 0, 9, 8, 7, 6, 5, 4, 3, 2]
const CHECK_DIGIT = 8
/** The format of a VIN. The check digit can still be wrong. */
export const VIN_PATTERN = /^[A-HJ-NPR-Z0-9]{17}$/i

// A leading "-" marks a VIN that the driver typed. Logs keep the mark, but the vehicle itself is
// stored and sent without it.
export const isTyped = (vin: string) => vin.startsWith('-')
export const withoutMark = (vin: string) => vin.replace(/^-/, '')
export const markAsTyped = (vin: string) => `-${withoutMark(vin)}`

/** A vehicle identification number. If the driver typed it, the text has a mark in front. */
export class VIN {
  static readonly UNKNOWN = new VIN('')

  constructor(private readonly text: string) {}

  get userSupplied() {
    return isTyped(this.text)
  }
  get isValid() {
    const vin = this.toStringNoDash()
    return VIN_PATTERN.test(vin) && vinCheck(vin)
  }
  /** True if only the check digit is wrong. */
  get hasBadCheckDigit() {
    const vin = this.toStringNoDash()
    return VIN_PATTERN.test(vin) && !vinCheck(vin)
  }

  fixCheckDigit() {
    const vin = this.toStringNoDash()
    const fixed = vin.slice(0, CHECK_DIGIT) + getCheckDigit(vin) + vin.slice(CHECK_DIGIT + 1)
    return new VIN(this.userSupplied ? markAsTyped(fixed) : fixed)
  }

  equals(other: VIN) {
    return this.text === other.text
  }
  toString() {
    return this.text
  }
  toStringNoDash() {
    return withoutMark(this.text)
  }
}

/** Returns true if the ninth character is the right check digit, as defined by 49 CFR Part 565. */
export function vinCheck(vin: string): boolean {
  return vin.length === WEIGHTS.length && getCheckDigit(vin) === vin[CHECK_DIGIT].toUpperCase()
}

function getCheckDigit(vin: string) {
  const sum = WEIGHTS.reduce(
    (total, weight, index) => total + weight * (VALUES.indexOf(vin[index].toUpperCase()) % 10),
    0,
  )
  return '0123456789X'[sum % 11]
}
