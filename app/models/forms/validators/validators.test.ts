/*
 * Checks the validators and the text conversions through the index module, as forms would import
 * them. A table pairs each validator with values it must accept and with rejected values grouped
 * by the exact message expected, so changing a message means changing its key here. Separate tests
 * cover combinators, rules that read other fields, phone numbers and typographic characters.
 */
import type { Validator } from 'app/core/forms'
import { expect, test } from 'vitest'
import * as v from '.'

/**
 * Its ninth character, X, is the check digit. Replacing it with 0 keeps the pattern valid but
 * fails the check, while putting an O elsewhere already fails the pattern.
 */
const vin = '1M8GDM9AXKP042788'

// Values sit close to the limits where possible: the long email has 49 + 12 = 61 characters, one
// more than allowed.
test.each<[name: string, Validator, good: unknown[], bad: Record<string, unknown[]>]>([
  ['required', v.required(), [0, false, []], { 'Required.': [' ', null] }],
  ['number', v.number(), ['12abc', ' -1.5'], { 'Must be a number.': ['', true] }],
  ['integer', v.integer(), ['3.0'], { 'Must be an integer.': ['3.5', Infinity] }],
  ['minValue', v.minValue(0), [0], { 'Must be at least 0.': [-1, 'x'] }],
  ['maxValue', v.maxValue(8), ['8'], { 'Must be less than 8.': [8.01] }],
  ['minLength', v.minLength(3), [123], { 'Must be at least 3 characters.': [12, null] }],
  ['maxLength', v.maxLength(3), [null], { 'Cannot be longer than 3 characters.': ['abcd'] }],
  ['ascii', v.ascii('No'), ['', null], { No: ['a\tb', 'é'] }],
  ['monetary', v.monetary(false, 'No'), ['12.5', '.5', '+3'], { No: ['12.345', '5.', '-1'] }],
  ['monetary with negative values', v.monetary(true, 'No'), ['-1.25'], { No: ['--1'] }],
  [
    'password',
    v.password(),
    ['secret 1'],
    {
      'Password must be between 8 and 64 characters.': ['pass 12', null],
      'Password must contain at least one number and one special character.': ['secret123'],
    },
  ],
  [
    'email',
    v.email(),
    ["o'neil.a+b@x-y.example", '"a\\ b"@example.com'],
    {
      'Email cannot be longer than 60 characters.': [`${'a'.repeat(49)}@example.com`],
      'Not a valid email address.': [
        '',
        null,
        'a',
        'a@b@c',
        'a..b@c',
        'a b@c',
        '"a b"@c',
        'a@c.',
        'a@-c',
        'a@LOCALHOST',
      ],
    },
  ],
  [
    'firstName',
    v.firstName(),
    [' Al '],
    {
      'First name must be between 2 and 30 characters.': [' A ', null],
      'First name must contain ascii characters only.': ['Zoë'],
    },
  ],
  [
    'optionalNotes',
    v.optionalNotes('Note', 3),
    [null, ' abc '],
    { 'Note cannot be longer than 3 characters.': ['abcd'] },
  ],
  [
    'phoneNumber',
    v.phoneNumber(),
    ['2025550123'],
    {
      'Phone number must be 10 digits starting with the area code.': ['202555012', null],
      "Phone number's area code must not start with 0.": ['0025550123'],
    },
  ],
  [
    'trailerNumbers',
    v.trailerNumbers(),
    [null, '1  22 333'],
    {
      'Each trailer number must be between 1 and 10 characters; up to 3 trailers separated by spaces can be entered.':
        ['1 2 3 4', '12345678901', ' 1'],
    },
  ],
  [
    'trailerNumber',
    v.trailerNumber(),
    [null, ' T1 '],
    { 'Trailer number must be between 1 and 10 characters with no spaces.': ['T 1', ''] },
  ],
  [
    'vinNumber',
    v.vinNumber(),
    [vin, vin.toLowerCase()],
    {
      'VIN number must be 17 digits or letters not containing "I", "O", or "Q".': [
        vin.replace('0', 'O'),
        null,
      ],
      'VIN number position 9 did not pass VIN check.': [vin.replace('X', '0')],
    },
  ],
])(
  'the validator %s accepts valid values, and has a message for others',
  (_, validate, good, bad) => {
    // The value is part of both arrays so that a failure shows which one caused it. The form
    // values can be empty, as no validator in the table reads another field.
    for (const value of good) expect([value, validate(value, {})]).toEqual([value, undefined])
    for (const [message, values] of Object.entries(bad)) {
      for (const value of values) expect([value, validate(value, {})]).toEqual([value, message])
    }
  },
)

test('validators can be combined, and can check other fields', () => {
  // The names hold for the value 5 used below: it isn't a text, but it is present. Each message
  // tells which validator failed.
  const [never, always] = [v.text('Never'), v.required('Always')]
  expect(v.all([always, never])(5, {})).toBe('Never')
  // A message given to the combinator replaces the one from the failing validator.
  expect(v.all([always, never], 'All')(5, {})).toBe('All')
  expect(v.any([never, always])(5, {})).toBeUndefined()
  // If all fail, the first message is returned, not the last.
  expect(v.any([never, v.text('Second')])(5, {})).toBe('Never')
  expect([v.any([])(5, {}), v.any([], 'None')(5, {})]).toEqual([undefined, 'None'])
  expect([v.optional(never)(' ', {}), v.optional(never)(5, {})]).toEqual([undefined, 'Never'])

  expect(v.matchField('a')('5', { a: 5 })).toBe('Must match the value of a.')
  // The value "text" would pass by itself. The error shows that the validator got the 5 from field
  // a instead.
  expect(v.pickField('a', never)('text', { a: 5 })).toBe('Never')
  expect(v.pickField('a', never)('text', {})).toBe('Could not find field a.')
})

// A leading 1 is dropped only if exactly 10 digits follow it. "18165550142" has 11 digits and
// loses it, while "1816555014" has 9 after the 1 and stays whole.
test.each([
  ['816 555 0142', '8165550142'],
  ['+1 (816) 555-0142', '8165550142'],
  ['18165550142', '8165550142'],
  // The driver is still typing the country code and the number.
  ['1816555014', '1816555014'],
  ['281655501423', '281655501423'],
  [null, null],
])('the phone number %s is kept as %s', (typed, kept) => {
  expect(v.toPhoneDigits(typed)).toBe(kept)
})

test('typographic characters become plain ones', () => {
  // An en dash becomes one hyphen and an em dash two, so the result can be longer than the input.
  expect(v.foldToAscii('“It’s” – a—b')).toBe('"It\'s" - a--b')
  // The blank before the 7 is a non-breaking one. The ellipsis turns into three characters, so 10
  // characters become 12.
  expect(v.foldToAscii('At dock\u00a07…')).toBe('At dock 7...')
  // Null has to stay null rather than turn into a text, so that a missing answer is still missing.
  expect(v.foldToAscii(null)).toBeNull()
})
