/*
 * Keeps the toasts and the two modal flags, and derives new toasts from changes in the driver's
 * permissions and the device's firmware list. For that it remembers what it saw last, and compares
 * each new driver or device record with it. Added and derived toasts alike go through
 * `withToasts`, which first drops older ones on the same topics. A logout resets nearly
 * everything, so the next driver starts afresh.
 */
import { UPDATE_CONNECTED_DEVICE } from 'app/actions/device/types'
import {
  ADD_TOAST_NOTIFICATION,
  CLEAR_ALL_TOAST_NOTIFICATIONS,
  CLEAR_TOAST_NOTIFICATION,
  CLEAR_TOAST_NOTIFICATIONS_OF_TYPE,
  SET_MODAL_NOTIFICATION_FLAG,
} from 'app/actions/notifications/types'
import { SET_USER } from 'app/actions/profile/types'
import { createReducer, on } from 'app/core/store'
import type { User } from 'app/models/ModelRegistry'
import { ModalTypes, type NotificationType, NotificationTypes } from 'app/models/notifications'

export interface ToastNotification {
  type: NotificationType
  title: string
  text: string
}

type UserSettings = Pick<User, 'allowYardMove' | 'allowPersonalConveyance' | 'exemptFromHosRules'>

export interface NotificationsState {
  /** True if the list of open log issues has to be shown after the login. */
  driverLoginNotificationFlag: boolean
  /** True if the notice of a forced logout has to be shown. */
  autoLogoutFlag: boolean
  /** Oldest first. */
  toastNotifications: readonly ToastNotification[]
  /** The driver's permissions as last seen. Null until the first driver record after a login. */
  userSettings: UserSettings | null
  /**
   * Whether the last firmware list had entries. A toast is due only when this turns from false to
   * true.
   */
  hasDeviceFwInfo: boolean
}

const initialState: NotificationsState = {
  driverLoginNotificationFlag: false,
  autoLogoutFlag: false,
  toastNotifications: [],
  userSettings: null,
  hasDeviceFwInfo: false,
}

/**
 * Types of toasts that are about the same topic. A new toast replaces all others on its topic.
 * Toasts without a topic pile up.
 */
const topics: readonly (readonly NotificationType[])[] = [
  [NotificationTypes.YardMoveOn, NotificationTypes.YardMoveOff],
  [NotificationTypes.PersonalConveyanceOn, NotificationTypes.PersonalConveyanceOff],
  [NotificationTypes.HOSRulesExemptionOn, NotificationTypes.HOSRulesExemptionOff],
  [NotificationTypes.FirmwareUpdate],
  [NotificationTypes.NotRecorded],
  [NotificationTypes.StorageDamaged],
  [NotificationTypes.ELDNotConnected],
  [NotificationTypes.ELDClockWrong],
]

/** Toasts about the phone, not about the driver. */
const phoneToasts: readonly NotificationType[] = [
  NotificationTypes.NotRecorded,
  NotificationTypes.StorageDamaged,
]

/**
 * Each row holds a setting, the toast for when it turns on and the toast for when it turns off.
 */
const permissionToasts = [
  ['allowYardMove', NotificationTypes.YardMoveOn, NotificationTypes.YardMoveOff],
  [
    'allowPersonalConveyance',
    NotificationTypes.PersonalConveyanceOn,
    NotificationTypes.PersonalConveyanceOff,
  ],
  [
    'exemptFromHosRules',
    NotificationTypes.HOSRulesExemptionOn,
    NotificationTypes.HOSRulesExemptionOff,
  ],
] as const

export const notificationsReducer = createReducer<NotificationsState>(
  [
    on(SET_MODAL_NOTIFICATION_FLAG, (state, { modalType, status }) => {
      if (modalType === ModalTypes.IssueListOnLogin)
        return { ...state, driverLoginNotificationFlag: status }
      if (modalType === ModalTypes.AutoLogout) return { ...state, autoLogoutFlag: status }
      return state
    }),

    on(ADD_TOAST_NOTIFICATION, (state, action) => {
      const { notificationType: type, title, text } = action
      return withToasts(state, { type, title, text })
    }),

    on(CLEAR_TOAST_NOTIFICATION, (state, { index }) => ({
      ...state,
      toastNotifications: state.toastNotifications.filter((_, position) => position !== index),
    })),

    on(CLEAR_TOAST_NOTIFICATIONS_OF_TYPE, (state, { notificationType }) => ({
      ...state,
      toastNotifications: withoutTopicsOf(state.toastNotifications, [notificationType]),
    })),

    on(CLEAR_ALL_TOAST_NOTIFICATIONS, state => ({ ...state, toastNotifications: [] })),

    on(SET_USER, (state, { user }) => {
      // Forgetting the settings keeps the next login from being compared with this driver. As
      // `hasDeviceFwInfo` is reset too, a device that still reports firmware brings its toast
      // back.
      if (!user.isLoggedIn) {
        // The notice has to outlive the logout that it explains.
        const { autoLogoutFlag } = state
        const toasts = state.toastNotifications.filter(({ type }) => phoneToasts.includes(type))
        return { ...initialState, autoLogoutFlag, toastNotifications: toasts }
      }
      const { allowYardMove, allowPersonalConveyance, exemptFromHosRules } = user
      const userSettings = { allowYardMove, allowPersonalConveyance, exemptFromHosRules }
      const { userSettings: lastSettings } = state
      // Nothing counts as changed while `lastSettings` is null, so the first record after a login
      // only sets the baseline.
      const changed = permissionToasts.filter(
        ([setting]) => lastSettings && userSettings[setting] !== lastSettings[setting],
      )
      const toasts = changed.map(([setting, on, off]) =>
        makeToast(userSettings[setting] ? on : off),
      )
      // The settings are stored even if no toast is due, or the next record would have nothing to
      // compare with.
      return { ...withToasts(state, ...toasts), userSettings }
    }),

    on(UPDATE_CONNECTED_DEVICE, (state, { device }) => {
      const firmwareList = device.deviceInfo?.fwInfo
      // A missing list says nothing about the firmware, so the last known value stays. An empty
      // list does count as news.
      if (!firmwareList) return state
      const hasDeviceFwInfo = firmwareList.length > 0
      // Without this check, a dismissed toast would return with each device update. Going from one
      // entry to two adds nothing either.
      if (hasDeviceFwInfo === state.hasDeviceFwInfo) return state
      // When the list becomes empty, a toast that is still there stays. Only the flag changes, so
      // that the next firmware is announced again.
      const toasts = hasDeviceFwInfo ? [makeToast(NotificationTypes.FirmwareUpdate)] : []
      return { ...withToasts(state, ...toasts), hasDeviceFwInfo }
    }),
  ],
  initialState,
)

/**
 * Fills the text without parameters, so it suits only types whose text needs none.
 */
function makeToast(type: NotificationType): ToastNotification {
  const { title, text } = NotificationTypes._getTexts(type)!
  return { type, title, text: text({}) }
}

/**
 * Appends toasts in the given order, after removing older ones on their topics. The new toasts
 * aren't checked against each other, so callers pass at most one per topic.
 */
function withToasts(state: NotificationsState, ...toasts: ToastNotification[]): NotificationsState {
  if (toasts.length === 0) return state
  const types = toasts.map(toast => toast.type)
  const kept = withoutTopicsOf(state.toastNotifications, types)
  return { ...state, toastNotifications: [...kept, ...toasts] }
}

/**
 * Removes whole topics, not just the given types: `YardMoveOff` also removes `YardMoveOn`. A type
 * that is in no topic removes nothing, so clearing co-driver toasts by type leaves them in place.
 */
function withoutTopicsOf(
  toasts: readonly ToastNotification[],
  types: readonly NotificationType[],
): readonly ToastNotification[] {
  const ended = topics.filter(topic => types.some(type => topic.includes(type))).flat()
  // Returns the same array if no topic matches.
  return ended.length > 0 ? toasts.filter(toast => !ended.includes(toast.type)) : toasts
}
