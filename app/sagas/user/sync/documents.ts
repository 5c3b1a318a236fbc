import {
  deleteDocumentImage,
  findDocumentImage,
  listDocumentImages,
  loadDocumentSchemes,
  loadDocuments,
  SET_DOCUMENT_REFUSALS,
  uploadDocument,
} from 'app/actions/document'
import { lazySync, retrySync } from 'app/actions/sync'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { MaxDocumentsToSync } from 'app/models/forms/documentConstants'
import { listPhotos } from 'app/models/forms/formPhotos'
import { type Carrier, Document, DocumentScheme } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { findDamaged } from 'app/services/localStorage/damagedRows'
import {
  deleteDocument,
  getDocumentSchemesByCarrier,
  getNewDocuments,
  getSentDocuments,
  saveDocumentScheme,
  saveDownloadedDocument,
} from 'app/services/localStorage/documents'
import { deleteModel } from 'app/services/localStorage/records'
import type { State } from 'app/types'
import { attempt, endsRun } from './attempt'

const { DOWNLOAD_DOCUMENT_SCHEMES, DOWNLOAD_DOCUMENTS, UPLOAD_DOCUMENTS } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/** Downloads the document schemes that the carrier has changed since the last time. */
export function* downloadDocumentSchemes() {
  const { backend, db, getState } = yield* getServices()
  const { carrier } = getState()
  if (!carrier) return
  const key = `documentSchemeSync:${carrier.id!}` as const
  const known = yield* call(() => db.dispatch(getDocumentSchemesByCarrier(carrier.id!)))
  const damaged = yield* call(() => db.dispatch(findDamaged(DocumentScheme)))
  // If schemes are missing or damaged, download all of them again.
  const hasAllSchemes = known.length > 0 && damaged.length === 0
  const first = hasAllSchemes ? yield* call(() => db.dispatch(getAppState(key))) : null
  const schemes: DocumentScheme[] = []
  let isComplete = true
  let cursor = first
  while (true) {
    const after = cursor
    const page = yield* call(() =>
      backend.getDocumentSchemes(getAccessToken(getState()), carrier.remoteId!, after),
    )
    const readable = yield* readEach(DOWNLOAD_DOCUMENT_SCHEMES, page.documentSchemes, data =>
      readScheme(data, carrier),
    )
    schemes.push(...readable)
    isComplete &&= readable.length === page.documentSchemes.length
    cursor = page.cursor
    if (!page.hasMorePages || cursor === after) break
  }
  logger.debug(`received ${schemes.length} document schemes`)
  yield* call(() =>
    db.dispatch(async tx => {
      for (const scheme of schemes) await tx.dispatch(saveDocumentScheme(scheme))
      // Keep the old cursor if a scheme is invalid, so that it is requested again.
      if (!isComplete) return
      for (const id of damaged) await tx.dispatch(deleteModel(new DocumentScheme({ id })))
      await tx.dispatch(setAppState(key, cursor))
    }),
  )
  yield* putResolve(loadDocumentSchemes())
}

const readScheme = (data: object, carrier: Carrier) =>
  DocumentScheme.fromBackend(data).clone({ carrierId: carrier.id })

/** Downloads the driver's newest documents. Their photos follow while no sync is running. */
export function* downloadDocuments() {
  const { backend, db, getState } = yield* getServices()
  const { carrier, user } = getState()
  if (!carrier || !user) return
  const received = yield* call(() =>
    backend.getLastDocuments(getAccessToken(getState()), MaxDocumentsToSync),
  )
  logger.debug(`received ${received.length} documents`)
  const documents = yield* readEach(DOWNLOAD_DOCUMENTS, received, data =>
    Document.fromBackend(data).clone({ userId: user.id }),
  )
  yield* call(() =>
    db.dispatch(async tx => {
      for (const document of documents) await tx.dispatch(saveDownloadedDocument(document))
    }),
  )

  const sent = yield* call(() => db.dispatch(getSentDocuments(user.id!)))
  for (const document of sent.slice(MaxDocumentsToSync)) yield* drop(document)
  for (const document of sent.slice(0, MaxDocumentsToSync)) {
    const { remoteId } = document
    if (received.some(({ id }) => id === remoteId)) continue
    // The backend may have left the document out only because it couldn't read it.
    yield* attempt(DOWNLOAD_DOCUMENTS, `ask for document=${remoteId}`, function* () {
      const data = yield* call(() => backend.getDocumentById(getAccessToken(getState()), remoteId!))
      if (!data) yield* drop(document)
    })
  }
  yield* putResolve(loadDocuments())
  yield* downloadMissingSchemes(carrier)
}

/** Returns the records of all valid items. */
function* readEach<Data extends { id: string }, Item>(
  resource: string,
  items: readonly Data[],
  read: (data: Data) => Item,
) {
  const records: Item[] = []
  for (const data of items) {
    const step = () => call(async () => records.push(read(data)))
    yield* attempt(resource, `read item=${data.id} of ${resource}`, step)
  }
  return records
}

/** Deletes an uploaded document and its photos from the phone. */
function* drop(document: Document) {
  const { db } = yield* getServices()
  yield* call(() => db.dispatch(deleteDocument(document)))
  const images = yield* call(listDocumentImages)
  for (const photo of listPhotos(document)) {
    const image = findDocumentImage(images, photo)
    if (image) yield* call(() => deleteDocumentImage(image))
  }
}

/** Downloads missing schemes, because a document can't be opened without its scheme. */
function* downloadMissingSchemes(carrier: Carrier) {
  const { backend, db, getState } = yield* getServices()
  const { documents, documentSchemes } = getState().documents
  const known = documentSchemes.map(({ remoteId }) => remoteId)
  const wanted = new Set(documents.map(({ schemeRemoteId }) => schemeRemoteId))
  const missing = [...wanted].filter(id => id && !known.includes(id))
  if (missing.length === 0) return
  for (const id of missing) {
    yield* attempt(DOWNLOAD_DOCUMENTS, `download document scheme=${id}`, function* () {
      const data = yield* call(() => backend.getDocumentScheme(getAccessToken(getState()), id!))
      // Archive the scheme, because it may belong to another carrier. Schemes for new documents are
      // downloaded with the carrier's own.
      const scheme = readScheme(data, carrier).clone({ isArchived: true })
      yield* call(() => db.dispatch(saveDocumentScheme(scheme)))
    })
  }
  yield* putResolve(loadDocumentSchemes())
}

/**
 * Uploads new documents one by one, because on a slow connection their photos take minutes.
 * Anything else that needs to sync in the meantime goes first.
 */
export function* uploadDocuments() {
  const { db, getState } = yield* getServices()
  const { id: userId, isLoggedIn } = getState().user!
  const documents = yield* call(() => db.dispatch(getNewDocuments(userId!)))
  if (documents.length === 0) return
  if (!isLoggedIn) {
    // The driver doesn't need this to get to the dashboard.
    yield* put(lazySync([UPLOAD_DOCUMENTS]))
    return
  }
  let failure: unknown
  for (const document of documents) {
    const { id } = document
    if (isBackingOff(document, getState())) continue
    let isSent = false
    try {
      yield* attempt(UPLOAD_DOCUMENTS, `upload document=${id}`, function* () {
        yield* putResolve(uploadDocument(id!))
        isSent = true
      })
      if (!isSent) yield* noteRefusal(id!)
    } catch (error) {
      rethrowInterrupt(error)
      failure = error
      // If only the response was lost, a download saves the driver from uploading the photos again.
      yield* put(retrySync([DOWNLOAD_DOCUMENTS], 'waiting'))
      // Another document may be small enough for this connection.
      if (yield* endsRun(error)) break
    }
    if (isSent && isAnythingElseWaiting(getState())) {
      yield* put(lazySync([UPLOAD_DOCUMENTS]))
      break
    }
  }
  yield* putResolve(loadDocuments())
  if (failure) throw failure
}

const MIN_RETRY_DELAY_MS = 15 * 60_000

/**
 * Returns true if the document was refused and has to wait. The backend will most likely refuse it
 * again, and the photos cost the driver money. So the document is retried when it is twice as old,
 * or at the logout.
 */
function isBackingOff({ id, createdAt }: Document, { documents, sync }: State) {
  const refusedAt = documents.refusals.get(id!)
  if (!refusedAt || !sync.isAutomatic) return false
  const ageMs = createdAt ? refusedAt.epochMilliseconds - createdAt.epochMilliseconds : 0
  return Date.now() < refusedAt.epochMilliseconds + Math.max(ageMs, MIN_RETRY_DELAY_MS)
}

function* noteRefusal(id: number) {
  const { getState } = yield* getServices()
  const refusals = new Map(getState().documents.refusals).set(id, Temporal.Now.instant())
  yield* put({ type: SET_DOCUMENT_REFUSALS, refusals })
}

/**
 * Returns true if other resources are waiting to sync. During a logout, nothing else counts,
 * because no other run would follow. Documents that a caller is waiting for don't step aside
 * either.
 */
const isAnythingElseWaiting = ({ sync }: State) => {
  const awaited = sync.waiters.flatMap(({ resources }) => resources)
  const names = [...awaited, ...sync.resources, ...sync.lazyResources]
  return (
    sync.isAutomatic &&
    !awaited.includes(UPLOAD_DOCUMENTS) &&
    names.some(name => !documentResources.includes(name))
  )
}

const documentResources: readonly string[] = [DOWNLOAD_DOCUMENTS, UPLOAD_DOCUMENTS]
