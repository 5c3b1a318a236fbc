import { expect, test, vi } from 'vitest'
import { permissions } from './index.web'

test('a browser that tells nothing of permissions does not end the application', () => {
  vi.stubGlobal('navigator', {})
  const stop = permissions.listen(() => {})
  expect(stop).not.toThrow()
})
