// @vitest-environment node
// The phones' engine would use the file for Node instead of the one that is tested here.
import { expect, test, vi } from 'vitest'
import { push } from './index.native'

type Listener = (value: object) => unknown

const phone = vi.hoisted(() => {
  const listeners: Listener[] = []
  const tasks = new Map<string, Listener>()
  const registered: string[] = []
  return { listeners, tasks, registered }
})

vi.mock('expo-notifications', () => ({
  addPushTokenListener() {},
  addNotificationReceivedListener: (listener: Listener) => phone.listeners.push(listener),
  registerTaskAsync: async (name: string) => phone.registered.push(name),
}))
vi.mock('expo-task-manager', () => ({
  defineTask: (name: string, run: Listener) => phone.tasks.set(name, run),
}))

/**
 * Delivers a message. Android's part of the packages only calls listeners while the app is in
 * front.
 */
function deliver(remoteMessage: object, isInFront: boolean) {
  const notification = { request: { trigger: { type: 'push', remoteMessage } } }
  if (isInFront) for (const listener of phone.listeners) listener(notification)
  for (const name of phone.registered) phone.tasks.get(name)!({ data: remoteMessage })
}

test.each([true, false])('Android delivers each message once (in front: %s)', isInFront => {
  phone.registered.length = 0
  const onMessage = vi.fn()
  push.listen({ onToken() {}, onMessage })
  const data = { type: 'RESOURCES_CHANGED' }
  deliver({ messageId: 'M', sentTime: 1_709_251_200_000, data }, isInFront)
  expect(onMessage.mock.calls).toEqual([[{ messageId: 'M', sentTime: 1_709_251_200, data }]])
})
