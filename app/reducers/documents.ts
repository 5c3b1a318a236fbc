/*
 * Holds the driver's documents and the form that is open. DOCUMENT_STARTED stores the form with
 * its scheme's ID, a page change replaces it through `turnToPage`, and DOCUMENT_ENDED adds what
 * was saved and empties both fields. Nothing is sorted here, so the actions have to bring schemes
 * and documents in the order that the fields promise.
 */
import {
  DOCUMENT_ENDED,
  DOCUMENT_STARTED,
  SET_DOCUMENT_CURRENT_PAGE,
  SET_DOCUMENT_REFUSALS,
  SET_DOCUMENT_SCHEMES,
  SET_DOCUMENTS,
} from 'app/actions/document/types'
import { assert } from 'app/core/assert'
import { on } from 'app/core/store'
import { type ActiveForm, turnToPage } from 'app/models/forms/ActiveForm'
import type { Document, DocumentScheme } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

export interface DocumentsState {
  /** Sorted by title. */
  documentSchemes: readonly DocumentScheme[]
  /** Newest first. */
  documents: readonly Document[]
  /** When the backend last refused a document, by the document's ID. */
  refusals: ReadonlyMap<number, Temporal.Instant>
  activeDocumentSchemeId: string | null
  /** The document that the driver is filling in or viewing. */
  activeDocument: ActiveForm | null
}

export const documentsReducer = createDriverReducer<DocumentsState>(
  [
    on(SET_DOCUMENT_SCHEMES, (state, { documentSchemes }) => ({ ...state, documentSchemes })),
    on(SET_DOCUMENTS, (state, { documents }) => ({ ...state, documents })),
    on(SET_DOCUMENT_REFUSALS, (state, { refusals }) => ({ ...state, refusals })),
    on(DOCUMENT_STARTED, (state, { documentSchemeId, document }) => ({
      ...state,
      activeDocumentSchemeId: documentSchemeId,
      activeDocument: document,
    })),
    on(DOCUMENT_ENDED, (state, { documentSchemeId, document }) => {
      // A new document goes to the front, which keeps the newest first. If the form ended without
      // one, the list stays the same object.
      const documents = document ? [document, ...state.documents] : state.documents
      // The driver may have closed the form while the document was being saved.
      if (documentSchemeId !== state.activeDocumentSchemeId) return { ...state, documents }
      return { ...state, documents, activeDocumentSchemeId: null, activeDocument: null }
    }),
    on(SET_DOCUMENT_CURRENT_PAGE, (state, { currentPage }) => {
      const { activeDocument } = state
      // Pages can only be turned between DOCUMENT_STARTED and DOCUMENT_ENDED. The assertion comes
      // before `turnToPage`, which gets the form that it checks.
      assert(activeDocument, 'Cannot set document current page since there is no active document.')
      return { ...state, activeDocument: turnToPage(activeDocument, currentPage, 'Document') }
    }),
  ],
  {
    documentSchemes: [],
    documents: [],
    refusals: new Map(),
    activeDocumentSchemeId: null,
    activeDocument: null,
  },
)
