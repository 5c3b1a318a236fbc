/*
 * Fills the store for one driver, in a fixed order: the user and carrier first, then the stored
 * log lag, then the data loaders. The loaders get no arguments, so the driver and carrier have to
 * be in the store before they run. They are awaited one after another, and an error in one ends
 * the load there.
 */
import { loadChangeRequests } from 'app/actions/changeRequests/storedRequests'
import { loadDailyLog } from 'app/actions/dailyLog'
import { RECALL_LOG_LAG } from 'app/actions/device/types'
import { loadDocumentSchemes, loadDocuments } from 'app/actions/document'
import { loadRoutingProfile } from 'app/actions/mapping'
import { loadMessagingTtsOption } from 'app/actions/messaging/notificationMethod'
import { loadUnsentMessages } from 'app/actions/messaging/queue'
import { loadTrips } from 'app/actions/tripWorkflow'
import type { User } from 'app/models/ModelRegistry'
import { getCarrier } from 'app/services/localStorage/accounts'
import { getAppState } from 'app/services/localStorage/appState'
import { loadUserSignatureData } from 'app/services/signatureUtils'
import type { AsyncAction } from 'app/types'
import { setCarrier, setUser } from './storeActions'
import { USER_RESET } from './types'

/** Loads a driver and all their data into the store, in place of the previous driver's. */
export const loadUser =
  (user: User): AsyncAction =>
  async ({ db, dispatch }) => {
    // Comes before the first await, so the reset doesn't wait for the database reads below.
    dispatch({ type: USER_RESET })
    const carrier = user.carrierId === null ? null : await db.dispatch(getCarrier(user.carrierId))
    const signatureData = user.isELogging ? null : await loadUserSignatureData(user)
    dispatch(setUser(signatureData ? user.clone({ signatureData }) : user))
    dispatch(setCarrier(carrier))
    const logLag = await db.dispatch(getAppState(`logLag:${user.id!}`))
    // Dispatched even if nothing is stored for this driver. The defaults then replace the lag in
    // the store.
    dispatch({ type: RECALL_LOG_LAG, ...(logLag ?? { lagMs: 0, phoneLeadMs: null }) })
    await dispatch(loadRoutingProfile())
    await dispatch(loadMessagingTtsOption())
    await dispatch(loadUnsentMessages())
    // A driver without a carrier gets no logs, change requests, documents or trips here.
    if (carrier) await dispatch(loadCarrierData())
  }

/** Loads the data that the driver has at the current carrier. */
export const loadCarrierData =
  (): AsyncAction =>
  async ({ dispatch }) => {
    await dispatch(loadDailyLog())
    await dispatch(loadChangeRequests())
    await dispatch(loadDocumentSchemes())
    await dispatch(loadDocuments())
    await dispatch(loadTrips())
  }
