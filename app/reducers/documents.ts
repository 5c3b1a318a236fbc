import { createReducer } from 'app/core/store'

export interface DocumentsState {
  /** By title. */
  documentSchemes: readonly object[]
  /** Newest first. */
  documents: readonly object[]
  activeDocumentSchemeId: string | null
  activeDocument: object | null
}

export const documentsReducer = createReducer<DocumentsState>(
  {},
  { documentSchemes: [], documents: [], activeDocumentSchemeId: null, activeDocument: null },
)
