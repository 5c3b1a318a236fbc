/*
 * Runs simulated phones against a simulated backend and checks that receipts, their photos and the
 * document schemes survive a sync that goes wrong. Most tests file receipts on a logged-in phone,
 * inject a fault, dispatch `forceSync` and compare `server.db` with the phone's state and image
 * files. A fault acts until its stop function is called, so that call has to come before the sync
 * that should recover. The resources passed to `forceSync` matter too: `uploadDocuments` steps
 * aside for other work unless a caller waits for the documents by name.
 */
import { END_CONNECT } from 'app/actions/device/types'
import {
  getAbsoluteDocumentImagePath,
  listDocumentImages,
  SET_DOCUMENT_REFUSALS,
  setupDocumentForReview,
} from 'app/actions/document'
import { login } from 'app/actions/onboarding'
import {
  continueLogoutAfterFailure,
  markUserAsLoggedIn,
  markUserAsLoggedOut,
} from 'app/actions/profile'
import { forceSync, lazySync } from 'app/actions/sync'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { BackendError } from 'app/models/BackendError'
import { MaxDocumentsToSync } from 'app/models/forms/documentConstants'
import { listPhotos } from 'app/models/forms/formPhotos'
import { Device, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { saveDevice } from 'app/services/localStorage/vehicles'
import { demoDriver } from 'simulation/backend/seed'
import type { DocumentRow } from 'simulation/backend/tables'
import { corruptResponse, hang, loseResponse, refuse } from 'simulation/testing/faults'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { fileReceipt, readPhotos } from 'simulation/testing/papers'
import { expect, test } from 'vitest'

const { DOWNLOAD_DOCUMENT_SCHEMES, DOWNLOAD_DOCUMENTS, DOWNLOAD_DRIVER_PROFILE } = SyncResources
const { UPLOAD_DOCUMENTS, UPLOAD_DVIRS } = SyncResources

type Phone = Awaited<ReturnType<typeof startPhoneOf>>

/**
 * The newest receipt comes first here, whereas `server.db.documents.all()` lists the receipts in
 * the order of their upload, oldest first.
 */
const getDocuments = ({ getState }: Phone) => getState().documents.documents
/**
 * The town given to `fileReceipt` ends up in the last response, so it serves as the label that
 * tells receipts apart.
 */
const getComment = ({ responses }: Pick<DocumentRow, 'responses'>) =>
  (responses.at(-1) as { value: string }).value

/** Returns the ID of the photo in the backend's copy of a receipt. */
const getPhotoId = ({ responses }: DocumentRow) =>
  (responses[2] as { value: { id: string } | null }).value?.id

test.each([
  ['downloaded', 0],
  ['uploaded again', 1],
])('a receipt whose upload got no response is not duplicated when it is %s', async (_, uploads) => {
  const phone = await startLoggedInPhone()
  const { dispatch, server } = phone
  await dispatch(fileReceipt('Topeka'))
  // The backend stores the receipt, but the phone sees a failed connection and still regards the
  // receipt as new.
  const stopFault = loseResponse(server, 'create_document')
  await expect(dispatch(forceSync([UPLOAD_DOCUMENTS]))).rejects.toMatchObject({
    code: 'ConnectionFailed',
  })
  stopFault()
  let uploadsSeen = 0
  // This fault refuses nothing: the first call compares 1 < 0, and the count only grows. It just
  // counts the uploads.
  refuse(server, 'create_document', '', () => ++uploadsSeen < 0)
  // With `uploads` = 0 the download works and finds the stored receipt, so nothing is left to
  // upload. With 1 the download fails and the receipt is sent again.
  const stopDownloadFault = refuse(server, 'documents(last', 'InternalError', () => uploads > 0)
  await dispatch(forceSync([UPLOAD_DOCUMENTS])).catch(() => {})
  expect(uploadsSeen).toBe(uploads)
  stopDownloadFault()
  await dispatch(forceSync([DOWNLOAD_DOCUMENTS, UPLOAD_DOCUMENTS]))
  const [sent, ...doubles] = server.db.documents.all()
  expect(doubles).toEqual([])
  // The local ID is still 1, so the remote copy was merged into the existing row.
  expect(getDocuments(phone)).toMatchObject([{ id: 1, remoteId: sent.id, version: 1 }])
  expect(await readPhotos(getDocuments(phone)[0])).toEqual(['Topeka'])
  expect(listPhotos(getDocuments(phone)[0])).toMatchObject([{ fileId: getPhotoId(sent) }])
})

test('a receipt keeps its answers after the upload if the backend does not repeat them', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, server } = phone
  await dispatch(fileReceipt('Topeka'))
  const [{ responses }] = getDocuments(phone)
  // The upload itself succeeds, but its response lacks the answers. They must not overwrite the
  // phone's own with null.
  corruptResponse(server, 'create_document', ({ response }) => {
    response.document.responses = null
  })
  await dispatch(forceSync([UPLOAD_DOCUMENTS]))
  expect(getDocuments(phone)).toMatchObject([{ remoteId: expect.any(String), responses }])
})

test('another phone shows a receipt right away, and its photo once it has arrived', async () => {
  const phone = await startLoggedInPhone()
  const { server } = phone
  await phone.dispatch(fileReceipt('Topeka'))
  await phone.dispatch(forceSync([UPLOAD_DOCUMENTS]))
  expect(await readPhotos(getDocuments(phone)[0])).toEqual(['Topeka'])
  await phone.end()

  const other = await startPhoneOf(server)
  const { backend, dispatch, getState } = other
  const { getDocumentImage } = backend
  // This request is never answered. The login must not wait for it.
  backend.getDocumentImage = () => new Promise(() => {})
  await dispatch(login({ ...demoDriver, force: true }))
  const { documentSchemes, documents } = getState().documents
  expect(documents).toHaveLength(1)
  // A request made during the login stays pending forever, so the photo has to come from a new
  // request.
  backend.getDocumentImage = getDocumentImage

  const scheme = documentSchemes.find(({ remoteId }) => remoteId === documents[0].schemeRemoteId)
  // The receipt opens while its photo is missing. The field is null, and its name in
  // `awaitedPhotos` shows that a photo is still to come.
  await dispatch(setupDocumentForReview(documents[0], scheme!))
  const getPhoto = () => getState().documents.activeDocument!.initialValues.receipt as string
  expect(getPhoto()).toBeNull()
  expect(getState().documents.activeDocument!.awaitedPhotos).toEqual(new Set(['receipt']))
  await expect.poll(getPhoto).toMatch(/^docImg__/)
  expect(getState().documents.activeDocument!.awaitedPhotos).toEqual(new Set())
  // The simulated photo is a text file that contains the town, so its content proves that the
  // right image arrived.
  expect(await files.readText(getAbsoluteDocumentImagePath(getPhoto()))).toBe('Topeka')
})

test('photos are downloaded after the login, and a refused one does not hold up the others', async () => {
  const phone = await startLoggedInPhone()
  const { server } = phone
  for (const town of ['Topeka', 'Salina', 'Hays']) await phone.dispatch(fileReceipt(town))
  await phone.dispatch(forceSync([UPLOAD_DOCUMENTS]))
  await phone.end()
  // Index 1 is Salina. Its document stays on the backend without the file, which leaves 2 of 3
  // photos to fetch.
  server.db.files.delete(getPhotoId(server.db.documents.all()[1])!)

  const other = await startPhoneOf(server)
  await logIn(other)
  await expect.poll(listDocumentImages).toHaveLength(2)
})

test('a photo that never arrives does not hold up the others', async () => {
  const phone = await startLoggedInPhone()
  const { server } = phone
  for (const town of ['Topeka', 'Salina']) await phone.dispatch(fileReceipt(town))
  await phone.dispatch(forceSync([UPLOAD_DOCUMENTS]))
  await phone.end()

  const next = await startPhoneOf(server)
  const { backend, dispatch } = next
  const { getDocumentImage } = backend
  const salina = getPhotoId(server.db.documents.all()[1])
  backend.getDocumentImage = async (token, id) => {
    if (id === salina) throw new BackendError(BackendError.ConnectionFailed)
    return getDocumentImage(token, id)
  }
  await logIn(next)
  // Each poll runs a whole sync before it counts the files, which gives a photo that failed
  // earlier another chance.
  const synchronize = async () => {
    await dispatch(forceSync())
    return listDocumentImages()
  }
  await expect.poll(synchronize).toHaveLength(1)
  backend.getDocumentImage = getDocumentImage
  await expect.poll(synchronize).toHaveLength(2)
})

test('a receipt waits until the backend knows its truck and its module', async () => {
  const { db, dispatch, getState, server } = await startLoggedInPhone()
  const { carrierId } = getState().user!
  const scheme = server.db.documentSchemes.find(({ icon }) => icon === 'fuel_receipt')!
  // One second ahead of the clock, so that the scheme counts as changed since the phone's last
  // download.
  const updated_at = new Date(Date.now() + 1000).toISOString()
  server.db.documentSchemes.save({ ...scheme, requires_vehicle: true, updated_at })
  await dispatch(forceSync([DOWNLOAD_DOCUMENT_SCHEMES]))
  await dispatch(forceSync())
  const module = new Device({ carrierId, productName: 'PT30', serialNumber: '30H1' })
  const dev = await db.dispatch(saveDevice(module))
  const vin = '1FUJGLDR9CSBM1234'
  // Truck and module must be set before the receipt is filed, because the receipt is expected to
  // refer to both.
  dispatch({ type: SET_VEHICLE, vehicle: new Vehicle({ carrierId, vin }) })
  dispatch({ type: END_CONNECT, dev, success: true })
  await dispatch(fileReceipt('Topeka'))

  // Without this response the phone doesn't learn the truck's remote ID, so it has to hold the
  // receipt back even though the sync asks for it.
  const stopFault = loseResponse(server, 'vehicle')
  await dispatch(forceSync([UPLOAD_DOCUMENTS])).catch(() => {})
  expect(server.db.documents.all()).toEqual([])
  stopFault()
  await dispatch(forceSync())
  const vehicle = server.db.vehicles.find(row => row.vin === vin)!
  const logger = server.db.loggers.find(row => row.serial_number === '30H1')!
  expect(server.db.documents.all()).toMatchObject([
    { vehicle_id: vehicle.id, logger_id: logger.id },
  ])
})

test('a receipt that is refused, invalid or without its photo does not hold up the others', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, server } = phone
  for (const town of ['Topeka', 'Salina', 'Hays']) await dispatch(fileReceipt(town))
  const [hays, salina, topeka] = getDocuments(phone)
  // The receipt still lists its photo, but the file is gone. It is uploaded anyway, without a
  // photo ID.
  await files.delete(getAbsoluteDocumentImagePath(listPhotos(salina)[0].path!))
  let refusals = 0
  // `&&` skips the count for other towns, so `refusals` is the number of times Topeka was sent.
  // The count is above 0 from the first time on, so each of these uploads is refused.
  const stopFault = refuse(
    server,
    'create_document',
    'ValidationError',
    ({ input }) => getComment(input) === 'Topeka' && ++refusals > 0,
  )
  await dispatch(forceSync([UPLOAD_DOCUMENTS]))
  // The refusal is only moments old, so `isBackingOff` skips Topeka in this run.
  await dispatch(forceSync([UPLOAD_DOCUMENTS]))
  // The driver pays for each upload of the photo.
  expect(refusals).toBe(1)
  expect(server.db.documents.all().map(getComment)).toEqual(['Salina', 'Hays'])
  expect(server.db.documents.all().map(getPhotoId)).toEqual([undefined, expect.any(String)])

  // Neither node can be read, yet the phone must keep its copies. The node without an ID matches
  // no local document, so `downloadDocuments` asks for that document by its ID before it would
  // drop it.
  const stopAnswerFault = corruptResponse(server, 'documents(last', ({ viewer }) => {
    viewer.documents.nodes[0].created_at = 'soon'
    viewer.documents.nodes[1].id = null
  })
  await dispatch(forceSync([DOWNLOAD_DOCUMENTS]))
  stopAnswerFault()
  stopFault()
  // The receipt is younger than 15 minutes, so the minimum delay applies. A refusal 16 minutes ago
  // plus 15 minutes ended a minute ago, and Topeka may be sent again.
  const refusedAt = Temporal.Now.instant().subtract({ minutes: 16 })
  dispatch({ type: SET_DOCUMENT_REFUSALS, refusals: new Map([[topeka.id!, refusedAt]]) })
  await dispatch(forceSync([DOWNLOAD_DOCUMENTS, UPLOAD_DOCUMENTS]))
  expect(server.db.documents.all()).toHaveLength(3)
  expect(getDocuments(phone).map(({ id }) => id)).toEqual([hays.id, salina.id, topeka.id])
  expect(await readPhotos(getDocuments(phone)[0])).toEqual(['Hays'])
})

test('everything else that waits goes before the next receipt', async () => {
  const { backend, dispatch, server } = await startLoggedInPhone()
  for (const town of ['Topeka', 'Salina']) await dispatch(fileReceipt(town))
  const { createDocument } = backend
  // Marks other work while a receipt is on its way. `isAnythingElseWaiting` then returns true, and
  // `uploadDocuments` stops after Topeka.
  backend.createDocument = async (...args) => {
    dispatch(lazySync([UPLOAD_DVIRS]))
    return createDocument(...args)
  }
  // No resources are named here. With `[UPLOAD_DOCUMENTS]` a caller would be waiting for the
  // documents, and both receipts would go in one run.
  await dispatch(forceSync())
  expect(server.db.documents.all().map(getComment)).toEqual(['Topeka'])
  await dispatch(forceSync())
  expect(server.db.documents.all().map(getComment)).toEqual(['Topeka', 'Salina'])
})

test('refreshing the list of forms waits for one receipt at most', async () => {
  const { dispatch, server } = await startLoggedInPhone()
  await dispatch(forceSync())
  for (const town of ['Topeka', 'Salina', 'Hays']) await dispatch(fileReceipt(town))
  const { hangs, stopFault } = hang(server, 'create_document')
  const run = dispatch(forceSync())
  // The first upload must be under way before the refresh is requested. Otherwise the refresh
  // could run ahead of all receipts and prove nothing.
  await hangs
  const refresh = dispatch(forceSync([DOWNLOAD_DOCUMENT_SCHEMES]))
  stopFault()
  await refresh
  // The waiting refresh ends the upload loop after the current receipt, so 1 of 3 has arrived by
  // now.
  expect(server.db.documents.all()).toHaveLength(1)
  await run
  await dispatch(forceSync())
  expect(server.db.documents.all()).toHaveLength(3)
})

test('a receipt that was never uploaded survives a logout and twenty newer ones', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, getState, server } = phone
  await dispatch(fileReceipt('sent'))
  await dispatch(forceSync([UPLOAD_DOCUMENTS]))
  await dispatch(fileReceipt('not sent'))
  const [first] = server.db.documents.all()
  // The copies are newer than both receipts and 1 ms apart, which pushes 'sent' out of the newest
  // `MaxDocumentsToSync`.
  const later = Date.now() + 1000
  for (let i = 0; i < MaxDocumentsToSync; i++) {
    const created_at = new Date(later + i).toISOString()
    server.db.documents.save({ ...first, id: `later-${i}`, created_at })
  }
  // Keeps 'not sent' from being uploaded too early, so that its arrival at the end proves that the
  // phone kept it.
  const stopFault = refuse(server, 'create_document', 'InternalError')
  await dispatch(continueLogoutAfterFailure())
  await dispatch(login(demoDriver))
  expect(getState().documents.documents).toHaveLength(MaxDocumentsToSync)
  // The uploaded receipt is no longer among the newest, so its photo is gone.
  expect(await listDocumentImages()).toHaveLength(1)
  stopFault()
  // Until the user is marked as logged in, `uploadDocuments` only puts the upload off.
  await dispatch(markUserAsLoggedIn())
  await dispatch(forceSync())
  expect(server.db.documents.all().map(getComment)).toContain('not sent')
})

test('a logout uploads the remaining receipts, even if they were refused before', async () => {
  const { dispatch, server } = await startLoggedInPhone()
  await dispatch(fileReceipt('Topeka'))
  const stopFault = refuse(server, 'create_document', 'InternalError')
  await dispatch(forceSync([UPLOAD_DOCUMENTS]))
  stopFault()
  // `sync.isAutomatic` is false during a logout, so the fresh refusal doesn't delay the receipt.
  await dispatch(markUserAsLoggedOut())
  expect(server.db.documents.all()).toHaveLength(1)
})

test('a receipt that the office removes disappears with its own photo only', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, server } = phone
  for (const town of ['Topeka', 'Salina']) await dispatch(fileReceipt(town))
  await dispatch(forceSync([UPLOAD_DOCUMENTS]))
  const [topeka, salina] = server.db.documents.all()
  server.db.documents.delete(topeka.id)
  // A path from another phone must not refer to a file here.
  const { path } = listPhotos(getDocuments(phone)[0])[0]
  // A photo with a foreign ID, but with the path of Salina's own image on this phone.
  const photo = { type: 'file', name: 'other', value: { id: 'f', path } }
  server.db.documents.save({ ...salina, version: 2, responses: [photo, ...salina.responses] })
  // This document borrows the same path. When it is dropped later, Salina's image must stay.
  server.db.documents.save({
    ...salina,
    id: 'gone',
    responses: [photo],
    created_at: salina.updated_at,
  })
  // Topeka is missing from the list and can't be found by its ID either, so the phone drops it
  // with its photo.
  await dispatch(forceSync([DOWNLOAD_DOCUMENTS]))
  server.db.documents.delete('gone')
  await dispatch(forceSync([DOWNLOAD_DOCUMENTS]))
  expect(getDocuments(phone)).toMatchObject([{ remoteId: salina.id, version: 2 }])
  expect(await listDocumentImages()).toEqual([path])
  // The path that came from the backend is discarded, while the phone's own path outlives the
  // change to version 2.
  expect(listPhotos(getDocuments(phone)[0])).toMatchObject([{ path: null }, { path }])
})

test('the offered documents follow the changes of the carrier', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, getState, server } = phone
  const schemes = server.db.documentSchemes
  const getOffered = () =>
    getState().documents.documentSchemes.flatMap(scheme => (scheme.isArchived ? [] : scheme.title))
  expect(getOffered()).toEqual(['Bill of Lading', 'Fuel Receipt'])

  // A damaged scheme is downloaded again.
  await phone.db.executeSql(`UPDATE documentScheme SET fields = '{' WHERE title = 'Fuel Receipt'`)
  // `{` is not valid JSON, so the row counts as damaged and the download starts without a cursor.
  // The old cursor would leave the scheme out, because the backend hasn't changed it.
  await dispatch(forceSync([DOWNLOAD_DOCUMENT_SCHEMES]))
  expect(getOffered()).toEqual(['Bill of Lading', 'Fuel Receipt'])

  const [receipt, bill] = schemes.all()
  // `changes` is spread last, so passing an `id` saves a copy under that ID and leaves the
  // original alone.
  const change = (scheme: typeof bill, changes: object) =>
    schemes.save({ ...scheme, updated_at: new Date(Date.now() + 1000).toISOString(), ...changes })
  change(bill, { is_archived: true })
  change(receipt, { title: 'Diesel' })
  for (let i = 0; i < 20; i++) change(receipt, { id: `new-${i}`, title: `New ${i}` })
  const stopFault = corruptResponse(server, 'document_schemes(', ({ node }) => {
    for (const scheme of node.document_schemes.nodes) {
      if (scheme.id === 'new-3') scheme.created_at = 'soon'
      if (scheme.id === 'new-4') scheme.fields = 'none'
    }
  })
  await dispatch(forceSync([DOWNLOAD_DOCUMENT_SCHEMES]))
  // Of 22 schemes, one is archived and two are unreadable, which leaves 19.
  expect(getOffered()).toHaveLength(19)
  stopFault()
  await dispatch(forceSync([DOWNLOAD_DOCUMENT_SCHEMES]))
  // The invalid schemes kept the old cursor in place, so this run requests them again: Diesel and
  // 20 new ones.
  expect(getOffered()).toHaveLength(21)
  expect(getOffered()[0]).toBe('Diesel')
})

test('a driver who joins another carrier gets the documents of that carrier', async () => {
  const { dispatch, driver, getState, office, server } = await startLoggedInPhone()
  const [receipt] = server.db.documentSchemes.all()
  // The copy has its own ID, so the first carrier keeps its scheme and the phone has to tell the
  // two carriers apart.
  server.db.documentSchemes.save({ ...receipt, id: 'new', carrier_id: '101', title: 'Toll' })
  await office.updateDriver({ ...driver, carrier_id: '101' })
  await dispatch(forceSync([DOWNLOAD_DRIVER_PROFILE]))
  // Sync whatever is marked by then.
  await dispatch(forceSync())
  // The array must match in length too, so no scheme of the former carrier may remain in the
  // state.
  expect(getState().documents.documentSchemes).toMatchObject([{ title: 'Toll' }])
})
