/*
 * Tests how `readConfig` turns the texts of the build into settings, and how it fails if one is
 * missing.
 */
import { buildConfig } from 'app/platform/buildConfig'
import { expect, test } from 'vitest'
import { readConfig } from './Config'

// Only yes, 1 and true switch a flag on, in any case. Other texts, even "on", mean false without
// an error.
test.each([
  ['Yes', true],
  ['TRUE', true],
  ['1', true],
  ['on', false],
  ['0', false],
  ['', false],
])('APPDEBUG "%s" is read as %s', (text, expected) => {
  expect(readConfig({ ...buildConfig, APPDEBUG: text }).DEBUG).toBe(expected)
})

test('a missing setting is reported by its name in the build, and only the first one', () => {
  const without =
    (...keys: string[]) =>
    () =>
      readConfig({ ...buildConfig, ...Object.fromEntries(keys.map(key => [key, undefined])) })
  // Settings are read in the order of the returned object, where FLEET_URL comes before WEB_URL.
  expect(without('WEB_URL', 'FLEET_URL')).toThrow('config setting FLEET_URL is missing')
  expect(without('APPDEBUG')).toThrow('config setting APPDEBUG is missing')
})
