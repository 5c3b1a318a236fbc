/*
 * Declares the action types for modal flags and toasts, with the payload that goes with each.
 */
import { actionType } from 'app/core/store'
import type { ModalType, NotificationType } from 'app/models/notifications'

export const SET_MODAL_NOTIFICATION_FLAG = actionType<{ modalType: ModalType; status: boolean }>(
  'notifications/SET_MODAL_NOTIFICATION_FLAG',
)
export const ADD_TOAST_NOTIFICATION = actionType<{
  notificationType: NotificationType
  title: string
  text: string
}>('notifications/ADD_TOAST_NOTIFICATION')
/**
 * The index is a position, not an ID. Once an earlier toast is gone, the same number means another
 * toast.
 */
export const CLEAR_TOAST_NOTIFICATION = actionType<{ index: number }>(
  'notifications/CLEAR_TOAST_NOTIFICATION',
)
export const CLEAR_TOAST_NOTIFICATIONS_OF_TYPE = actionType<{ notificationType: NotificationType }>(
  'notifications/CLEAR_TOAST_NOTIFICATIONS_OF_TYPE',
)
export const CLEAR_ALL_TOAST_NOTIFICATIONS = actionType(
  'notifications/CLEAR_ALL_TOAST_NOTIFICATIONS',
)
