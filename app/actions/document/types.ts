/*
 * Declares the store's actions for documents, each with its type string and the shape of its
 * payload.
 */
import { actionType } from 'app/core/store'
import type { ActiveForm } from 'app/models/forms/ActiveForm'
import type { Document, DocumentScheme } from 'app/models/ModelRegistry'

export const SET_DOCUMENT_SCHEMES = actionType<{ documentSchemes: readonly DocumentScheme[] }>(
  'document/SET_DOCUMENT_SCHEMES',
)
export const SET_DOCUMENTS = actionType<{ documents: readonly Document[] }>(
  'document/SET_DOCUMENTS',
)
export const SET_DOCUMENT_REFUSALS = actionType<{
  refusals: ReadonlyMap<number, Temporal.Instant>
}>('document/SET_DOCUMENT_REFUSALS')
/**
 * Doesn't always mean a newly opened document: setupDocumentForReview dispatches it again for the
 * open form when the download of a photo has ended, with that field's new value.
 */
export const DOCUMENT_STARTED = actionType<{
  documentSchemeId: string | null
  document: ActiveForm
}>('document/DOCUMENT_STARTED')
/** If the driver has canceled the document, `document` is left out. */
export const DOCUMENT_ENDED = actionType<{
  documentSchemeId: string | null
  document?: Document
}>('document/DOCUMENT_ENDED')
export const SET_DOCUMENT_CURRENT_PAGE = actionType<{ currentPage: number }>(
  'document/SET_DOCUMENT_CURRENT_PAGE',
)
