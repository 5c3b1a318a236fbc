// The check values of an ELD output file, as required by 49 CFR part 395, subpart B, appendix A,
// 4.4.5.

export const EventCheckXor = 0xc3
export const LineCheckXor = 0x96
export const FileCheckXor = 0x969c

/**
 * Returns the sum of a text's characters. Digits count as their value, capital letters from 17 up,
 * lowercase letters from 49 up, and everything else as 0.
 */
export function eldSimpleChecksum(text: string) {
  let sum = 0
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index)
    const counts =
      (code >= 49 && code <= 57) || (code >= 65 && code <= 90) || (code >= 97 && code <= 122)
    if (counts) sum += code - 48
  }
  return sum
}

export const eld8bitCheckCode = (value: number, xor: number) => toHex(rotate(value & 0xff) ^ xor, 2)

/** Returns the check code of a 16-bit value. Each byte is rotated separately. */
export const eld16bitCheckCode = (value: number, xor: number) =>
  toHex(((rotate((value >> 8) & 0xff) << 8) | rotate(value & 0xff)) ^ xor, 4)

const rotate = (byte: number) => ((byte << 3) & 0xff) | (byte >> 5)

const toHex = (value: number, digits: number) =>
  value.toString(16).toUpperCase().padStart(digits, '0')
