import { withBusyFlag } from 'app/actions/busy'
import { setUser } from 'app/actions/profile/storeActions'
import { deleteSavedUserSignatureData, saveUserSignatureData } from 'app/services/signatureUtils'
import type { AsyncAction } from 'app/types'
import { SET_NAME, SET_SIGNATURE } from './types'

export * from './types'

/** Sets the signature, an image as a data URI. */
export const setSignature = (signature: string | null) => ({ type: SET_SIGNATURE, signature })

export const setName = (firstName: string | null, lastName: string | null) => ({
  type: SET_NAME,
  firstName,
  lastName,
})

/** Saves the signature, a PNG in Base64, so that the driver doesn't have to draw it again. */
export const saveSignature = (base64: string): AsyncAction =>
  withBusyFlag('SAVING USER SIGNATURE', async ({ dispatch, getState }) => {
    await saveUserSignatureData(getState().user, base64)
    const user = getState().user!
    dispatch(setUser(user.clone({ signatureData: base64 })))
  })

export const deleteSavedSignature = (): AsyncAction =>
  withBusyFlag('DELETING SAVED USER SIGNATURE', async ({ dispatch, getState }) => {
    await deleteSavedUserSignatureData(getState().user)
    const user = getState().user!
    dispatch(setUser(user.clone({ signatureData: null })))
  })
