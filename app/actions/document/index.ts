/*
 * Opens and closes document forms, and loads schemes and stored documents from the phone's
 * database into the store. A form begins with `DOCUMENT_STARTED`, which puts it into the state as
 * the active document, and ends with `DOCUMENT_ENDED`, whether it is completed or cancelled.
 * Schemes belong to a carrier and documents to a user, so these must be in the state before
 * loading. The other document actions are exported again from here.
 */
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { openForm } from 'app/models/forms/ActiveForm'
import { MaxDocumentsToSync } from 'app/models/forms/documentConstants'
import { type Document, type DocumentScheme, TripWorkflowForm } from 'app/models/ModelRegistry'
import { getDocumentSchemesByCarrier, getLastDocuments } from 'app/services/localStorage/documents'
import type { AsyncAction } from 'app/types'
import { getTripFormExecutionContext } from '../tripWorkflow'
import { changeVehicle } from '../vehicle'
import { getRequiredFieldValues } from './requiredFieldValues'
import {
  DOCUMENT_ENDED,
  DOCUMENT_STARTED,
  SET_DOCUMENT_CURRENT_PAGE,
  SET_DOCUMENT_REFUSALS,
  SET_DOCUMENT_SCHEMES,
  SET_DOCUMENTS,
} from './types'

export { completeDocument } from './completeDocument'
export { fetchDocumentImage } from './fetchDocumentImage'
export * from './images'
export { setupDocumentForReview } from './setupDocumentForReview'
export * from './types'
export { uploadDocument } from './uploadDocument'

const logger = getLogger('app.actions.document')

export const setDocumentSchemes = (documentSchemes: readonly DocumentScheme[]) => ({
  type: SET_DOCUMENT_SCHEMES,
  documentSchemes,
})
export const setDocuments = (documents: readonly Document[]) => ({ type: SET_DOCUMENTS, documents })
export const setDocumentCurrentPage = (currentPage: number) => ({
  type: SET_DOCUMENT_CURRENT_PAGE,
  currentPage,
})

/** Makes the next sync include documents that the backend has refused. */
export const forgetDocumentRefusals = () => ({ type: SET_DOCUMENT_REFUSALS, refusals: new Map() })

export const loadDocumentSchemes =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { carrier } = getState()
    assert(carrier?.id, 'carrier missing for loading document schemes')
    dispatch(setDocumentSchemes(await db.dispatch(getDocumentSchemesByCarrier(carrier.id))))
  }

/**
 * Loads at most `MaxDocumentsToSync` documents of the current user. Without a user ID, the
 * assertion rejects before the database is asked.
 */
export const loadDocuments =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { user } = getState()
    assert(user?.id, 'user missing for loading documents')
    dispatch(setDocuments(await db.dispatch(getLastDocuments(user.id, MaxDocumentsToSync))))
  }

/** Opens the form of a scheme for a new document. */
export const startDocument =
  (schemeRemoteId: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    // Taken before anything is awaited, so that saving a truck doesn't shift the start time.
    const initializationTime = Temporal.Now.instant()
    const { documents, vehicle } = getState()
    const scheme = documents.documentSchemes.find(({ remoteId }) => remoteId === schemeRemoteId)
    assert(scheme, `document scheme with remote id ${schemeRemoteId} not found`)
    // Save a truck that is still unknown, so that the document can refer to it by its local ID.
    if (scheme.requiresVehicle && vehicle && !vehicle.remoteId && !vehicle.id)
      await dispatch(changeVehicle(vehicle, () => ({})))
    // Read again, because saving the truck may have changed the state. The vehicle taken above
    // could still lack its local ID.
    const state = getState()
    const context = getTripFormExecutionContext(state)
    logger.debug(`starting document scheme=${schemeRemoteId}, context=${JSON.stringify(context)}`)

    const { requiresLocation, requiresVehicle } = scheme
    // Holds just the values that are available now. The checks below ask whether a key is present,
    // not whether its value is truthy, so a latitude of 0 counts as known.
    const known = getRequiredFieldValues(state, scheme)
    assert(
      !requiresLocation || 'latitude' in known,
      `Document ${schemeRemoteId} requires location but it is currently unavailable.`,
    )
    assert(
      !requiresVehicle || 'vehicleRemoteId' in known,
      `Document ${schemeRemoteId} requires vehicle but currently there is no connected device or vehicle.`,
    )
    const form = TripWorkflowForm.fromConfig(scheme.properties)
    // The values found at the start go along with the form. `completeDocument` falls back to them
    // if, for example, the position is unknown when the driver finishes.
    const document = openForm(form, form.getInitialValues(context), {
      scheme,
      initializationTime,
      requiresLocation: Boolean(requiresLocation),
      requiresVehicle: Boolean(requiresVehicle),
      initialRequiredFieldValues: known,
    })
    // Last step on purpose: a missing scheme, a missing required value or an invalid template has
    // thrown by now, and the active document is unchanged.
    dispatch({ type: DOCUMENT_STARTED, documentSchemeId: schemeRemoteId, document })
  }

/**
 * Ends the form without storing anything: the action has no `document`, unlike the one from
 * `completeDocument`. A completion that is already running isn't stopped and still stores its
 * document.
 */
export const cancelActiveDocument =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { activeDocumentSchemeId } = getState().documents
    dispatch({ type: DOCUMENT_ENDED, documentSchemeId: activeDocumentSchemeId })
  }
