import { withoutAccents } from 'app/core/withoutAccents'
import { foldToAscii } from 'app/models/forms/validators'

/** The greatest lengths of the output file's texts. */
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
 * A text as the output file can hold it: no commas or line ends, which would shift its columns, and
 * only ASCII. Whatever is summed up for a check value must have gone through here first.
 */
export function cleanText(text: string | null | undefined, maxLength?: number) {
  const plain = withoutAccents(foldToAscii(text ?? '') as string)
    .replace(/[\r\n]+|,/g, ';')
    .replace(/[^ -~]/gu, '?')
  return plain.slice(0, maxLength)
}

/** Part of a file's name, on any system. */
export const cleanFileName = (text: string) =>
  withoutAccents(text).replace(/[^A-Za-z0-9 .'-]/gu, '_')
