const SYSTEMS = 'PCBU'

/** Converts OBD-II trouble codes such as "P0420" to 16-bit numbers and back. */
export const ObdDtc = {
  fromString(text: string): number | null {
    if (!/^[PCBU][0-3][0-9A-F]{3}$/.test(text)) return null
    return (SYSTEMS.indexOf(text[0]) << 14) + Number.parseInt(text.slice(1), 16)
  },

  toString(code: number): string {
    const digits = (code & 0x3fff).toString(16).toUpperCase().padStart(4, '0')
    return SYSTEMS[(code >> 14) & 3] + digits
  },
}
