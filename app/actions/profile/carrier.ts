import { createRecordChanger } from 'app/actions/changeRecord'
import { syncUserProfile } from 'app/actions/dailyLog'
import { lazySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { Carrier } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { saveCarrier } from 'app/services/localStorage/accounts'
import type { AsyncAction } from 'app/types'
import { loadCarrierData } from './loadUser'
import { setCarrier } from './storeActions'
import { changeUser } from './updateProfile'

const logger = getLogger('app.actions.profile')

const changeCarrier = createRecordChanger<Carrier>({
  save: saveCarrier,
  // This also puts the driver's first carrier into the store.
  findCopy: ({ carrier }, newCarrier) => carrier ?? newCarrier,
  setCopy: setCarrier,
})

/** Saves the carrier of a driver without a backend account, who enters its details by hand. */
export const updateCarrier =
  (values: Parameters<Carrier['clone']>[0]): AsyncAction =>
  async ({ dispatch }) => {
    await dispatch(
      changeCarrier(new Carrier(), ({ id }) => {
        logger.debug(`${id ? 'updated' : 'created new'} carrier values=${Object.keys(values)}`)
        return values
      }),
    )
    await dispatch(attachCurrentCarrier())
    await dispatch(syncUserProfile())
  }

/** Makes a carrier from the backend the driver's carrier. */
export const attachCarrierToUser =
  (carrier: Carrier): AsyncAction =>
  async ({ db, dispatch }) => {
    assert(carrier.remoteId, 'the carrier is not from the back-end')
    const saved = await db.dispatch(saveCarrier(carrier))
    dispatch(setCarrier(saved))
    const isNew = await dispatch(attachCurrentCarrier())
    if (!isNew) return
    await dispatch(loadCarrierData())
    dispatch(lazySync([SyncResources.DOWNLOAD_DOCUMENT_SCHEMES]))
  }

/** Removes the driver's carrier. The driver then has to find one, as after the first login. */
export const detachCarrier =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    if (!getState().carrier) return
    await dispatch(changeUser(() => ({ carrierId: null, isOnboardedLocally: false })))
    dispatch(setCarrier(null))
  }

/** Returns true if the driver had another carrier, or none. */
const attachCurrentCarrier =
  (): AsyncAction<boolean> =>
  async ({ dispatch, getState }) => {
    const { carrier, user } = getState()
    if (!carrier || !user || carrier.id === user.carrierId) return false
    logger.debug(`attaching carrier=${carrier.id} to user=${user.id}`)
    await dispatch(changeUser(() => ({ carrierId: carrier.id })))
    return true
  }
