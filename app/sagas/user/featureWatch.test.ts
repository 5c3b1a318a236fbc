import { SET_CARRIER } from 'app/actions/profile'
import { Carrier } from 'app/models/ModelRegistry'
import { startApplication } from 'simulation/testing/application'
import { afterEach, expect, test, vi } from 'vitest'
import { watchCarrierFeatures } from './featureWatch'

const chat = vi.hoisted(() => ({ calls: [] as string[] }))
vi.mock('app/actions/messaging', () => ({
  initialize: () => async () => {},
  login: () => async () => void chat.calls.push('login'),
  logout: () => async () => void chat.calls.push('logout'),
}))

afterEach(() => {
  vi.useRealTimers()
  chat.calls.length = 0
})

const support = 'twilio_driver_support_channel'

test.each([
  [[support], ['Account Upgraded', 'UPGRADING APP', 'login']],
  [
    ['navigation', 'other'],
    ['Account Upgraded', 'UPGRADING APP'],
  ],
  [[], ['Account Settings Changed', 'RESETTING APP']],
])(
  'a driver whose features change to %o is notified, and the app adapts',
  async (featureFlags, expected) => {
    const { services, hasStarted, getState, dispatch, subscribe } = startApplication()
    await hasStarted()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const setCarrier = (flags: string[]) =>
      dispatch({ type: SET_CARRIER, carrier: new Carrier({ featureFlags: flags }) })
    const reasons = new Set<string>()
    subscribe(() => getState().busy.reasons.forEach(reason => void reasons.add(reason)))

    const watch = services.runSaga(watchCarrierFeatures)
    setCarrier(['trip_workflow', 'navigation'])
    setCarrier(['navigation', 'trip_workflow'])
    expect(getState().notifications.toastNotifications).toEqual([])
    setCarrier(featureFlags)
    await vi.advanceTimersByTimeAsync(499)
    expect([...reasons]).toEqual([])
    await vi.advanceTimersByTimeAsync(1)
    await watch.done
    const [toast] = getState().notifications.toastNotifications
    expect([toast.title, ...reasons, ...chat.calls]).toEqual(expected)
  },
)
