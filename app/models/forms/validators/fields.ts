/*
 * Builds the validators for particular form fields by combining the generic ones with labels,
 * limits and patterns. A validator returns undefined for a valid value and a message otherwise.
 * Where checks are combined with `all`, the first failure wins, so their order decides which
 * message the driver sees. `toPhoneDigits` stands apart: it converts typed text into the bare
 * digits that `phoneNumber` expects.
 */
import { VIN_PATTERN, vinCheck } from '../../vehicle/VIN'
import { isEmailAddress } from './email'
import {
  all,
  ascii,
  betweenLength,
  check,
  ifPresent,
  type Message,
  maxLength,
  regex,
  trimmed,
} from './generic'

/**
 * Anything but an unaccented letter or a digit counts as special, even a blank, so "secret 1"
 * passes. The text isn't trimmed.
 */
export const password = () => {
  const message = 'Password must contain at least one number and one special character.'
  return all([
    betweenLength(8, 64, 'Password must be between 8 and 64 characters.'),
    regex(/\d/, message),
    regex(/[^a-z\d]/i, message),
  ])
}

/**
 * A missing value passes the length check, then fails as an empty address.
 */
export const email = () =>
  all([
    maxLength(60, 'Email cannot be longer than 60 characters.'),
    check(value => isEmailAddress(String(value ?? '')), 'Not a valid email address.'),
  ])

export const firstName = () => asciiText('First name', 2, 30)
export const lastName = () => asciiText('Last name', 2, 30)
export const userName = () => asciiText('User name', 4, 60)
export const carrierName = () => asciiText('Carrier name', 4, 120)
export const geoLocation = () => asciiText('Location', 5, 60)
export const notes = (label = 'Annotation', max = 60) => asciiText(label, 4, max)
export const defectNotes = () => asciiText('Defect remarks', 4, 500)
export const cmvPowerUnitNumber = () => asciiText('CMV power unit number', 1, 10)

/**
 * Null passes both checks, as there is no minimum length.
 */
export const optionalNotes = (label = 'Annotation', max = 60) =>
  all([
    trimmed(maxLength(max, `${label} cannot be longer than ${max} characters.`)),
    asciiOnly(label),
  ])
export const inspectionComments = () => optionalNotes('Comments')

export const licenseNumber = () =>
  all([
    betweenLength(1, 20, 'License number must be between 1 and 20 characters.'),
    regex(/^[a-z\d]+$/i, 'License number must contain numbers and letters only.'),
  ])

/**
 * The second pattern only sees texts of exactly 10 digits, because `all` stops at the first error.
 */
export const phoneNumber = () =>
  all([
    regex(/^\d{10}$/, 'Phone number must be 10 digits starting with the area code.'),
    regex(/^[1-9]/, "Phone number's area code must not start with 0."),
  ])

/**
 * Returns only the digits of a phone number, without the country code. Phones fill in numbers such
 * as "+1 (816) 555-0142".
 */
export const toPhoneDigits = (text: unknown) =>
  typeof text === 'string' ? text.replace(/\D/g, '').replace(/^1(?=\d{10}$)/, '') : text

export const dotNumber = () => regex(/^\d{1,9}$/, 'USDOT number must be 1 to 9 digits.')

export const zipcode = () =>
  regex(
    /^\d{5}(-\d{4})?$/,
    "Zipcode must be either 5 digits or 9 digits with a '-' separating the main code and the 4-digit add-on.",
  )

export const search = (message?: Message) =>
  trimmed(
    betweenLength(3, 60, message ?? 'The search pattern must be between 3 and 60 characters.'),
  )

/**
 * Only null and undefined skip the checks. An empty text fails, and so do blanks at either end,
 * since nothing trims them.
 */
export const trailerNumbers = () =>
  ifPresent(
    all([
      asciiOnly('Trailer numbers'),
      regex(
        /^\S{1,10}( +\S{1,10}){0,2}$/,
        'Each trailer number must be between 1 and 10 characters; up to 3 trailers separated by spaces can be entered.',
      ),
    ]),
  )

export const trailerNumber = () =>
  ifPresent(
    all([
      asciiOnly('Trailer number'),
      trimmed(
        regex(/^\S{1,10}$/, 'Trailer number must be between 1 and 10 characters with no spaces.'),
      ),
    ]),
  )

export const shippingDocNumber = () =>
  all([
    maxLength(40, 'Shipping document number cannot exceed 40 characters.'),
    asciiOnly('Shipping document number'),
  ])

/**
 * The pattern has to come first, so that `vinCheck` only gets texts of the right form.
 */
export const vinNumber = () =>
  all([
    regex(VIN_PATTERN, 'VIN number must be 17 digits or letters not containing "I", "O", or "Q".'),
    check(value => vinCheck(String(value)), 'VIN number position 9 did not pass VIN check.'),
  ])

/**
 * Blanks around the text don't count towards its length, so " Al " has 2 characters. The ASCII
 * check still sees the untrimmed text, so a line break at the end fails it.
 */
const asciiText = (label: string, min: number, max: number) =>
  all([
    trimmed(betweenLength(min, max, `${label} must be between ${min} and ${max} characters.`)),
    asciiOnly(label),
  ])

const asciiOnly = (label: string) => ascii(`${label} must contain ascii characters only.`)
