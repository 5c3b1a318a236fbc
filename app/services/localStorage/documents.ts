import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { Document } from 'app/models/forms/Document'
import { DocumentScheme } from 'app/models/forms/DocumentScheme'
import { keepPhotos } from 'app/models/forms/formPhotos'
import { findModels } from './queries'
import { deleteModel, saveInPlace, saveModel } from './records'

export function getDocumentSchemesByCarrier(carrierId: number) {
  return findModels(DocumentScheme)
    .filter('carrierId = @carrierId', [carrierId])
    .orderBy('title ASC')
}

/** Stores a scheme. One from the backend replaces the stored one with the same backend ID. */
export function saveDocumentScheme(scheme: DocumentScheme) {
  const { carrierId } = scheme
  assert(carrierId !== null, 'documentScheme.carrierId is required')
  return saveInPlace(scheme, remoteId =>
    getDocumentSchemesByCarrier(carrierId).filter('remoteId = @remoteId', [remoteId]).first(),
  )
}

/** Returns the newest documents, newest first. Without a count, returns all of them. */
export function getLastDocuments(userId: number, count?: number) {
  return findModels(Document)
    .filter('userId = @userId', [userId])
    .orderBy('createdAt DESC')
    .limit(count)
}

export function findDocumentByRemoteId(userId: number, remoteId: string) {
  return findModels(Document)
    .filter('userId = @userId', [userId])
    .filter('remoteId = @remoteId', [remoteId])
    .oneOrNone()
}

/** Returns the documents that the backend has, newest first. */
export function getSentDocuments(userId: number) {
  return getLastDocuments(userId).filter('remoteId IS NOT NULL')
}

/** Returns the documents that the backend doesn't have yet. */
export function getNewDocuments(userId: number) {
  return findModels(Document).filter('userId = @userId', [userId]).filter('remoteId IS NULL')
}

export function saveDocument(document: Document) {
  assert(document.userId !== null, 'document.userId is required')
  return saveModel(document)
}

/** Stores a document from the backend, unless the phone has this version or a newer one. */
export function saveDownloadedDocument(document: Document): StorageOperation<Document> {
  return async tx => {
    const copy = await tx.dispatch(findCopyOfDocument(document))
    if (copy?.remoteId && (copy.version ?? 0) >= (document.version ?? 0)) return copy
    return tx.dispatch(saveDocument(keepPhotos(document, copy).clone({ id: copy?.id })))
  }
}

/** Finds the phone's copy of a downloaded document, even if the response to its upload was lost. */
function findCopyOfDocument(document: Document): StorageOperation<Document | null> {
  const { createdAt, remoteId, schemeRemoteId, userId } = document
  return async tx => {
    const known = await tx.dispatch(findDocumentByRemoteId(userId!, remoteId!))
    if (known) return known
    const unsent = await tx.dispatch(getNewDocuments(userId!))
    const isSame = (copy: Document) =>
      copy.schemeRemoteId === schemeRemoteId &&
      copy.createdAt?.epochMilliseconds === createdAt?.epochMilliseconds
    return unsent.find(isSame) ?? null
  }
}

export function deleteDocument(document: Document) {
  return deleteModel(document)
}
