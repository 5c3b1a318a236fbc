import { createRoutine } from 'app/core/store'
import type { User } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'

export * from './profileActionTypes'

/** Ends the driver's tasks; answered once all of them have cleaned up. */
export const logoutRoutine = createRoutine<[user: User]>('profile/USER_LOGOUT_ROUTINE')

/** The place to restore the driver who was logged in when the application ended. */
export const initialize = (): AsyncAction => async () => {}
