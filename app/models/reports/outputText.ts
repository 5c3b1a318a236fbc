import { withoutAccents } from 'app/core/withoutAccents'
import { foldToAscii } from 'app/models/forms/validators'

/** The maximum lengths of the texts in the output file. */
export const TextLength = {
  Name: 30,
  Username: 60,
  LicenseNumber: 20,
  PowerUnitNumber: 10,
  Vin: 18,
  TrailerNumber: 32,
  DotNumber: 9,
  CarrierName: 120,
  ShippingInfo: 40,
  Annotation: 60,
} as const

/**
 * Returns a text as the output file can contain it: only ASCII, and without commas or line breaks,
 * which would shift the file's columns. Texts have to be cleaned before check values are calculated
 * from them.
 */
export function cleanText(text: string | null | undefined, maxLength?: number) {
  const plain = withoutAccents(foldToAscii(text ?? '') as string)
    .replace(/[\r\n]+|,/g, ';')
    .replace(/[^ -~]/gu, '?')
  return plain.slice(0, maxLength)
}

/** Returns a license number without hyphens and blanks. By law, it only has letters and digits. */
export const cleanLicenseNumber = (text: string | null | undefined) =>
  cleanText(text)
    .replace(/[^A-Za-z\d]/g, '')
    .slice(0, TextLength.LicenseNumber)

/** Returns a text that can be part of a file name on any system. */
export const cleanFileName = (text: string) =>
  withoutAccents(text).replace(/[^A-Za-z0-9 .'-]/gu, '_')
