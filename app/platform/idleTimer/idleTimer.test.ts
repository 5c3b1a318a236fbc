// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { idleTimer } from './index.native'

const phone = vi.hoisted(() => ({ isActivated: false, staysOn: false }))

// Android's part of this package only passes the first of several activations on to the window.
vi.mock('expo-keep-awake', () => ({
  async activateKeepAwakeAsync() {
    if (!phone.isActivated) phone.staysOn = true
    phone.isActivated = true
  },
  async deactivateKeepAwake() {
    phone.isActivated = false
    phone.staysOn = false
  },
}))

test('the screen stays on after the phone has replaced the window', async () => {
  const openWindow = () => {
    phone.staysOn = false
    document.dispatchEvent(new Event('visibilitychange'))
  }
  await idleTimer.setDisabled(true)
  openWindow()
  await vi.waitFor(() => expect(phone.staysOn).toBe(true))

  await idleTimer.setDisabled(false)
  openWindow()
  await new Promise(resolve => setTimeout(resolve))
  expect(phone.staysOn).toBe(false)
})
