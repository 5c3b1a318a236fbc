import { assert } from 'app/core/assert'
import { Document } from 'app/models/forms/Document'
import { DocumentScheme } from 'app/models/forms/DocumentScheme'
import { findModels } from './queries'
import { deleteModel, saveModel } from './records'

export function getDocumentSchemesByCarrier(carrierId: number) {
  return findModels(DocumentScheme)
    .filter('carrierId = @carrierId', [carrierId])
    .orderBy('title ASC')
}

export function saveDocumentScheme(scheme: DocumentScheme) {
  assert(scheme.carrierId !== null, 'documentScheme.carrierId is required')
  return saveModel(scheme)
}

/** The newest first; all of them without a count. */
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

/** The documents that the back-end does not have yet. */
export function getNewDocuments(userId: number) {
  return findModels(Document).filter('userId = @userId', [userId]).filter('remoteId IS NULL')
}

export function saveDocument(document: Document) {
  assert(document.userId !== null, 'document.userId is required')
  return saveModel(document)
}

export function deleteDocument(document: Document) {
  return deleteModel(document)
}
