/*
 * Without `navigator.permissions`, `listen` must still return a working stop function.
 */
import { expect, test, vi } from 'vitest'
import { permissions } from './index.web'

test("a browser that doesn't report permissions doesn't end the app", () => {
  vi.stubGlobal('navigator', {})
  const stop = permissions.listen(() => {})
  expect(stop).not.toThrow()
})
