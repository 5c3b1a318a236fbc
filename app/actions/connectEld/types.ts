/*
 * Defines two typed store actions: one carries a new-device flag, the other an ELD error.
 */
import { actionType } from 'app/core/store'
import type { BleEldError } from 'app/models/vehicle/BleEldError'

export const SET_IS_NEW_DEVICE = actionType<{ isNewEldDevice: boolean }>('SET_IS_NEW_DEVICE')
export const SET_CONNECT_ELD_ERROR = actionType<{ eldError: BleEldError }>('SET_CONNECT_ELD_ERROR')
