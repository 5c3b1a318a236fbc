/*
 * Checks the option lists for slips that are easy to make in long tables: the number of states for
 * a country, codes that are unique across countries, real UTC offsets, and labels for stored duty
 * cycles.
 */
import { expect, test } from 'vitest'
import {
  CarrierStateOptions,
  CDLStateOptions,
  createStatePicker,
  DutyCycleMap,
  TimezoneOptions,
} from './ProfileOptions'

test.each([
  ['canada', 14, 'AB - ALBERTA'],
  ['MX', 33, 'AG - AGUASCALIENTES'],
  ['FR', 102, 'AL - ALABAMA'],
  [null, 102, 'AL - ALABAMA'],
])(
  'the state picker for %s lists its states, or all states if the country is unknown',
  (country, count, first) => {
    // Each count includes the placeholder: Canada has 13 states and so 14 options, and all
    // countries together have 101 and so 102.
    const options = createStatePicker('Select', country)
    expect(options).toHaveLength(count)
    expect(options[0]).toEqual({ label: 'Select', value: '', country: null })
    expect(options[1].label).toBe(first)
  },
)

test('the codes CA and MX stand for states, although countries have them, too', () => {
  const countryOf = (state: string) => CDLStateOptions.find(({ value }) => value === state)?.country
  expect([countryOf('CA'), countryOf('MX')]).toEqual(['US', 'MX'])
  expect(new Set(CDLStateOptions.map(({ value }) => value)).size).toBe(102)
  expect(CarrierStateOptions).toHaveLength(57)
})

test('every time zone exists and has the UTC offsets in its label', () => {
  const zones = TimezoneOptions.filter(({ value }) => value)
  expect(zones).toHaveLength(24)
  for (const { label, value } of zones) {
    const offsets = [1, 7].map(month => {
      // Use 2021, because Mexico ended daylight saving time in 2022.
      const noon = Temporal.ZonedDateTime.from(`2021-0${month}-15T12:00[${value}]`)
      // An hour has 3.6e12 nanoseconds, so Newfoundland's -12.6e12 in January becomes -3.5.
      return noon.offsetNanoseconds / 3.6e12
    })
    // `soft` lets the loop go on after a wrong label, so one run reports all of them.
    expect.soft(label).toBe(`${value} (UTC ${offsets.join('/')})`)
  }
})

test('a stored duty cycle has a label', () => {
  expect(DutyCycleMap['TX_70/7']).toBe('Texas 70hr/7 day')
  expect(DutyCycleMap['80/8']).toBeUndefined()
})
