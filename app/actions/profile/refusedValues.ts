import { addToastNotificationOfType } from 'app/actions/notifications'
import { deepEqual } from 'app/core/deepEqual'
import type { User } from 'app/models/ModelRegistry'
import { NotificationTypes } from 'app/models/notifications'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import type { AsyncAction } from 'app/types'

type Values = Readonly<Record<string, unknown>>

/** Notifies the driver that the backend refuses a value of the profile, once for each value. */
export const reportRefusal =
  (field: string, value: unknown): AsyncAction =>
  async ({ dispatch }) => {
    const reported = await dispatch(findRefusedValues())
    if (field in reported && deepEqual(reported[field], value)) return
    dispatch(addToastNotificationOfType(NotificationTypes.ProfileRefused, { field }))
    await dispatch(keepRefusedValues({ ...reported, [field]: value }))
  }

/**
 * Forgets refused values that the driver has changed since. If such a value comes back, the driver
 * is notified again.
 */
export const forgetFormerRefusals =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const reported = await dispatch(findRefusedValues())
    const user = getState().user!
    const present = Object.entries(reported).filter(
      ([field, value]) =>
        user.dirtyFields.includes(field) && deepEqual(user[field as keyof User], value),
    )
    if (present.length < Object.keys(reported).length) {
      await dispatch(keepRefusedValues(Object.fromEntries(present)))
    }
  }

/** Returns the refused values that the driver has been notified of, by field. */
const findRefusedValues =
  (): AsyncAction<Values> =>
  async ({ db, getState }) =>
    (await db.dispatch(getAppState(`refusedValues:${getState().user!.id!}`))) ?? {}

const keepRefusedValues =
  (values: Values): AsyncAction =>
  async ({ db, getState }) => {
    await db.dispatch(setAppState(`refusedValues:${getState().user!.id!}`, values))
  }
