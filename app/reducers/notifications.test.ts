import {
  addToastNotificationOfType,
  clearToastNotification,
  clearToastNotificationsOfType,
  setDriverModalNotificationFlag,
} from 'app/actions/notifications'
import type { Action } from 'app/core/store'
import { ModalTypes, type NotificationType, NotificationTypes } from 'app/models/notifications'
import { expect, test } from 'vitest'
import { notificationsReducer } from './notifications'

const { YardMoveOn, YardMoveOff, PersonalConveyanceOn, FirmwareUpdate, CoDriverDrivingTimeStatus } =
  NotificationTypes

const user = (settings = {}) => ({
  type: 'profile/SET_USER',
  user: {
    isLoggedIn: true,
    allowYardMove: false,
    allowPersonalConveyance: false,
    exemptFromHosRules: false,
    ...settings,
  },
})
const device = (...fwInfo: object[]) => ({
  type: 'device/UPDATE_CONNECTED_DEVICE',
  device: { deviceInfo: { fwInfo } },
})
const coDriverToast = () =>
  addToastNotificationOfType(CoDriverDrivingTimeStatus, { date: '2021-03-05', status: 'REJECTED' })

const run = (...actions: Action[]) => actions.reduce(notificationsReducer, undefined)!

test.each<[string, Action[], NotificationType[]]>([
  ['the first record of a log-in raises nothing', [user({ allowYardMove: true })], []],
  [
    'a retracted permission replaces the granted one',
    [user(), user({ allowYardMove: true }), user()],
    [YardMoveOff],
  ],
  [
    'two changes at once',
    [user(), user({ allowPersonalConveyance: true, allowYardMove: true })],
    [YardMoveOn, PersonalConveyanceOn],
  ],
  ['one toast while firmware waits', [device({}), device({}, {})], [FirmwareUpdate]],
  [
    'dismissed firmware toast comes back after the next update',
    [device({}), clearToastNotification(0), device({}), device(), device({})],
    [FirmwareUpdate],
  ],
  [
    'answers of co-drivers pile up',
    [coDriverToast(), coDriverToast(), clearToastNotificationsOfType(CoDriverDrivingTimeStatus)],
    [CoDriverDrivingTimeStatus, CoDriverDrivingTimeStatus],
  ],
  [
    'clearing a kind clears its opposite',
    [user(), user({ allowYardMove: true }), clearToastNotificationsOfType(YardMoveOff)],
    [],
  ],
  [
    'dismissing the second of three',
    [coDriverToast(), device({}), coDriverToast(), clearToastNotification(1)],
    [CoDriverDrivingTimeStatus, CoDriverDrivingTimeStatus],
  ],
])('%s', (_name, actions, expected) => {
  expect(run(...actions).toastNotifications.map(toast => toast.type)).toEqual(expected)
})

test('a log-out keeps only the notice of the forced log-out', () => {
  const state = run(
    user(),
    device({}),
    setDriverModalNotificationFlag(ModalTypes.AutoLogout, true),
    setDriverModalNotificationFlag(ModalTypes.IssueListOnLogin, true),
    user({ isLoggedIn: false }),
  )
  expect(state).toEqual({ ...run({ type: '' }), autoLogoutFlag: true })
})

test.each([
  [null, 'REJECTED', 'request on 2021-03-05 has been rejected.'],
  [
    { firstName: 'Ann', lastName: 'Lee' },
    'PENDING',
    'request to Ann Lee on 2021-03-05 has been updated.',
  ],
])('text for co-driver %o, %s', (coDriver, status, expected) => {
  const params = { coDriver, date: '2021-03-05', status }
  const { text } = addToastNotificationOfType(CoDriverDrivingTimeStatus, params)
  expect(text).toBe(`Your co-driver driving time ${expected}`)
})
