/*
 * Builds the plain actions that set a modal flag and add or remove toasts, and re-exports their
 * types. Nothing here touches the store, so a caller has to dispatch what it gets back.
 */
import {
  type ModalType,
  type NotificationParams,
  type NotificationType,
  NotificationTypes,
} from 'app/models/notifications'
import {
  ADD_TOAST_NOTIFICATION,
  CLEAR_ALL_TOAST_NOTIFICATIONS,
  CLEAR_TOAST_NOTIFICATION,
  CLEAR_TOAST_NOTIFICATIONS_OF_TYPE,
  SET_MODAL_NOTIFICATION_FLAG,
} from './types'

export * from './types'

export const setDriverModalNotificationFlag = (modalType: ModalType, status: boolean) => ({
  type: SET_MODAL_NOTIFICATION_FLAG,
  modalType,
  status,
})

export const addToastNotification = (
  notificationType: NotificationType,
  title: string,
  text: string,
) => ({ type: ADD_TOAST_NOTIFICATION, notificationType, title, text })

export function addToastNotificationOfType(type: NotificationType, params?: NotificationParams) {
  const texts = NotificationTypes._getTexts(type)
  // Thrown while the action is being built, so nothing is dispatched for a type that has no texts.
  if (!texts) throw new Error(`Unknown notification type "${type}"`)
  // Spreading missing params gives an empty object, so `text` can always read from its argument.
  return addToastNotification(type, texts.title, texts.text({ ...params }))
}

/** Removes the toast at this position of the list. */
export const clearToastNotification = (index: number) => ({ type: CLEAR_TOAST_NOTIFICATION, index })

export const clearToastNotificationsOfType = (notificationType: NotificationType) => ({
  type: CLEAR_TOAST_NOTIFICATIONS_OF_TYPE,
  notificationType,
})

export const clearAllToastNotifications = () => ({ type: CLEAR_ALL_TOAST_NOTIFICATIONS })
