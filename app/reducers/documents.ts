import { createDriverReducer } from './createDriverReducer'

export interface DocumentsState {
  /** By title. */
  documentSchemes: readonly object[]
  /** Newest first. */
  documents: readonly object[]
  activeDocumentSchemeId: string | null
  activeDocument: object | null
}

export const documentsReducer = createDriverReducer<DocumentsState>([], {
  documentSchemes: [],
  documents: [],
  activeDocumentSchemeId: null,
  activeDocument: null,
})
