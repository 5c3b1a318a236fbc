/*
 * Checks the notifications reducer by replaying short lists of actions from the initial state and
 * comparing the toasts or the whole state that results. Small builders make the driver, device and
 * co-driver actions, so each case shows only what matters to it. The last test checks the text
 * that the action creator gives a co-driver toast, without the reducer.
 */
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

/**
 * A logged-in driver without any permission or exemption. A case overrides only the settings that
 * it is about.
 */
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
/**
 * Each argument is one firmware entry, so `device()` reports an empty list, which differs from a
 * device without `fwInfo`.
 */
const device = (...fwInfo: object[]) => ({
  type: 'device/UPDATE_CONNECTED_DEVICE',
  device: { deviceInfo: { fwInfo } },
})
const coDriverToast = () =>
  addToastNotificationOfType(CoDriverDrivingTimeStatus, { date: '2021-03-05', status: 'REJECTED' })

/**
 * The explicit `undefined` makes the reducer start from its initial state. Without it, `reduce`
 * would take the first action as the state.
 */
const run = (...actions: Action[]) => actions.reduce(notificationsReducer, undefined)!

// Each row has a name, the actions in order and the types of the toasts that remain, oldest first.
// Rows about permissions begin with a plain `user()`, because a change needs earlier settings to
// compare with.
test.each<[string, Action[], NotificationType[]]>([
  ['the first driver record after a login adds no toast', [user({ allowYardMove: true })], []],
  [
    'a retracted permission replaces the granted one',
    [user(), user({ allowYardMove: true }), user()],
    [YardMoveOff],
  ],
  [
    'two changes at once add two toasts',
    [user(), user({ allowPersonalConveyance: true, allowYardMove: true })],
    [YardMoveOn, PersonalConveyanceOn],
  ],
  ['waiting firmware adds one toast', [device({}), device({}, {})], [FirmwareUpdate]],
  [
    'a dismissed firmware toast comes back after the next update',
    [device({}), clearToastNotification(0), device({}), device(), device({})],
    [FirmwareUpdate],
  ],
  [
    'toasts about co-drivers pile up',
    [coDriverToast(), coDriverToast(), clearToastNotificationsOfType(CoDriverDrivingTimeStatus)],
    [CoDriverDrivingTimeStatus, CoDriverDrivingTimeStatus],
  ],
  [
    'clearing a type of toast also clears its opposite',
    [user(), user({ allowYardMove: true }), clearToastNotificationsOfType(YardMoveOff)],
    [],
  ],
  [
    'dismissing the second of three toasts keeps the others',
    [coDriverToast(), device({}), coDriverToast(), clearToastNotification(1)],
    [CoDriverDrivingTimeStatus, CoDriverDrivingTimeStatus],
  ],
])('%s', (_name, actions, expected) => {
  expect(run(...actions).toastNotifications.map(toast => toast.type)).toEqual(expected)
})

test('a logout keeps only the notice of a forced logout', () => {
  const state = run(
    user(),
    device({}),
    setDriverModalNotificationFlag(ModalTypes.AutoLogout, true),
    setDriverModalNotificationFlag(ModalTypes.IssueListOnLogin, true),
    user({ isLoggedIn: false }),
  )
  // An action of an unknown type yields the untouched initial state, so this also proves that the
  // firmware toast, the login flag and the remembered settings are gone.
  expect(state).toEqual({ ...run({ type: '' }), autoLogoutFlag: true })
})

// Without a co-driver, the text leaves out the "to …" part.
test.each([
  [null, 'REJECTED', 'request on 2021-03-05 has been rejected.'],
  [
    { firstName: 'Ann', lastName: 'Lee' },
    'PENDING',
    'request to Ann Lee on 2021-03-05 has been updated.',
  ],
])('the toast for co-driver %o fits the status %s', (coDriver, status, expected) => {
  const params = { coDriver, date: '2021-03-05', status }
  const { text } = addToastNotificationOfType(CoDriverDrivingTimeStatus, params)
  expect(text).toBe(`Your co-driver driving time ${expected}`)
})
