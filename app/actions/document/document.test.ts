/*
 * Follows documents from opening a form to storing and uploading it, in a simulated phone with a
 * signed-in driver and a real file store and database behind the actions. The tests cover the
 * conditions for starting a form, failures while completing it, and the choice of files for
 * upload. They share one fuel scheme and one vehicle, and each starts its own phone.
 */
import { END_CONNECT } from 'app/actions/device/types'
import { UPDATE_ELD_LOCATION } from 'app/actions/eld/types'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import type { FormSubmission } from 'app/models/forms/ActiveForm'
import { Document, DocumentFileResponseValue } from 'app/models/forms/Document'
import { FormResponse } from 'app/models/forms/FormResponse'
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import { Device, DocumentScheme, Vehicle } from 'app/models/ModelRegistry'
import { files } from 'app/platform/files'
import { saveDocument } from 'app/services/localStorage/documents'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test, vi } from 'vitest'
import {
  cancelActiveDocument,
  completeDocument,
  getAbsoluteDocumentImagePath,
  listDocumentImages,
  setDocumentCurrentPage,
  setDocumentSchemes,
  setupDocumentForReview,
  startDocument,
  uploadDocument,
} from '.'

/**
 * The template claims seven pages and numbers both of its pages 1. The valid range expected below
 * is 1 to 2, so the page count must come from the `Page` elements and not from these attributes.
 */
const fuel = new DocumentScheme({
  remoteId: 's1',
  category: 'fuel',
  title: 'Fuel receipt',
  icon: 'fuel_receipt',
  requiresLocation: true,
  requiresVehicle: true,
  fields: [
    { name: 'truck', type: 'object_ref', autofill: 'vehicle.object_ref' },
    { name: 'photo', type: 'file' },
  ],
  template: `<Form title="Fuel" totalPages="7">
    <Page pageNumber="1"><PhotoScanner name="photo"/></Page><Page pageNumber="1"/></Form>`,
})
const vehicle = new Vehicle({ remoteId: 'v1', cmvPowerUnitNumber: 'T7', vehicleMiles: 412.66 })

async function startWithSchemes(...schemes: DocumentScheme[]) {
  const phone = await startPhoneWithDriver()
  phone.dispatch(setDocumentSchemes(schemes))
  return { ...phone, getDocuments: () => phone.getState().documents }
}

test('a document needs its required data and a valid form to be started', async () => {
  // Each entry has the scheme's ID, its template and the expected message. The wording for bad XML
  // is left open, so any text that isn't empty will do.
  const broken = [
    ['no template', null, 'Form does not have the node tree'],
    ['no page', '<Form title="A" totalPages="1"/>', 'Form must have at least one page.'],
    [
      'a stray text',
      '<Form title="A" totalPages="1"><Text value="b"/></Form>',
      'Form has a child node with a tag of Text, expected to be all pages.',
    ],
    ['bad XML', '<Form', /./],
  ] as const
  const schemes = broken.map(([remoteId, template]) => new DocumentScheme({ remoteId, template }))
  const { dispatch, getDocuments } = await startWithSchemes(fuel, ...schemes)
  for (const [id, , message] of broken) {
    await expect(dispatch(startDocument(id))).rejects.toThrow(message)
  }

  // While the position is unknown, the ELD state has a letter in its place.
  const start = () => dispatch(startDocument('s1'))
  await expect(start()).rejects.toThrow(
    'Document s1 requires location but it is currently unavailable.',
  )
  // The location is checked before the vehicle, so the complaint about the vehicle only shows once
  // the position is known.
  dispatch({ type: UPDATE_ELD_LOCATION, latitude: 41.5, longitude: -90.25 })
  await expect(start()).rejects.toThrow(
    'Document s1 requires vehicle but currently there is no connected device or vehicle.',
  )
  // `DOCUMENT_STARTED` is dispatched after all checks, so a refused start leaves no half-open
  // form.
  expect(getDocuments().activeDocument).toBeNull()

  dispatch({ type: SET_VEHICLE, vehicle })
  dispatch({ type: END_CONNECT, dev: new Device({ remoteId: 'l1' }), success: true })
  await start()
  // Page 2 is the last valid one. The truck below is filled in from the vehicle by the field's
  // `autofill`, while the photo has none and starts as null.
  dispatch(setDocumentCurrentPage(2))
  expect(getDocuments().activeDocument).toMatchObject({
    currentPage: 2,
    initialValues: { truck: { remoteId: 'v1', displayName: 'T7', type: 'Vehicle' }, photo: null },
  })
  // These are the nearest pages outside the range on either side. The dispatch throws at once
  // instead of returning a rejected promise, hence the wrapping function.
  for (const page of [0, 3]) {
    expect(() => dispatch(setDocumentCurrentPage(page))).toThrow(
      `Document current page ${page} is out of valid range of [1, 2].`,
    )
  }
  await dispatch(cancelActiveDocument())
  expect(getDocuments()).toMatchObject({ activeDocument: null, activeDocumentSchemeId: null })
})

test('a completed document is stored with its photo and waits for upload', async () => {
  const { db, dispatch, getDocuments, getState } = await startWithSchemes(fuel)
  dispatch({ type: UPDATE_ELD_LOCATION, latitude: 41.5, longitude: -90.25 })
  dispatch({ type: SET_VEHICLE, vehicle })
  dispatch({ type: END_CONNECT, dev: new Device({ remoteId: 'l1' }), success: true })
  await dispatch(startDocument('s1'))
  // The position is lost while the form is open. The stored document must then have the position
  // from the start, 41.5 and -90.25, and not the new latitude 42 without a longitude.
  dispatch({ type: UPDATE_ELD_LOCATION, latitude: 42, longitude: 'X' })

  const photo = `${files.temporary}/a.jpg`
  await files.write(photo, 'the receipt')
  const timestamp = Temporal.Instant.from('2024-03-10T12:00Z')
  const { truck } = getDocuments().activeDocument!.initialValues
  const responses: FormSubmission['responses'] = {
    truck: { type: 'object_ref', value: truck, defaultValue: truck, timestamp, pristine: true },
    photo: {
      type: 'file',
      value: new PickedPhoto(photo),
      defaultValue: null,
      timestamp,
      pristine: false,
    },
  }
  const complete = () => dispatch(completeDocument('s1', { responses }))

  // The first attempt fails in the middle of copying and leaves part of a file. The mock applies
  // once, so later attempts really copy.
  vi.spyOn(files, 'copy').mockImplementationOnce(async (_, to) => {
    await files.write(to, 'the re')
    throw new Error('the phone is full')
  })
  await expect(complete()).rejects.toThrow('The photo cannot be stored.')
  // The second attempt copies the photo, but can't save the document because its table has another
  // name.
  await db.executeSql('ALTER TABLE document RENAME TO gone')
  await expect(complete()).rejects.toThrow('document')
  expect(getDocuments().activeDocument).not.toBeNull()
  // Neither the partial copy of the first attempt nor the complete one of the second may remain,
  // and the form stays open for another try.
  expect(await listDocumentImages()).toEqual([])
  await db.executeSql('ALTER TABLE gone RENAME TO document')

  // Not awaited, so that the steps below run while the photo is being copied. The completion has
  // already taken the active document from the state and doesn't depend on it staying open.
  const completion = complete()
  // The driver believes that the form is stuck, closes it and looks at an older receipt.
  await dispatch(cancelActiveDocument())
  await dispatch(setupDocumentForReview(new Document(), fuel))
  await completion
  // The receipt under review has a different form, so finishing the first document must not close
  // it.
  expect(getDocuments().activeDocument).not.toBeNull()
  const [document] = getDocuments().documents as [Document]
  expect(document).toMatchObject({
    schemeRemoteId: 's1',
    category: 'fuel',
    title: 'Fuel receipt',
    latitude: 41.5,
    longitude: -90.25,
    loggerRemoteId: 'l1',
    vehicleRemoteId: 'v1',
    vehicleOdometer: 412.66,
  })
  // The responses keep the order of the submitted object: the truck is at 0 and the photo at 1.
  const { path } = document.responses[1].value as DocumentFileResponseValue
  expect(path).toMatch(/^docImg__[\w-]+\.jpg$/)
  expect(await files.readText(getAbsoluteDocumentImagePath(path!))).toBe('the receipt')
  // The original goes only after the document is stored. It survived both failed attempts, or this
  // one would have had nothing to copy.
  expect(await files.exists(photo)).toBe(false)
  expect(getState().sync.resources).toContain('UPLOADS/DOCUMENTS')

  // In a review, the photo's initial value is the file name of the stored copy, and there is no
  // initialization time.
  await dispatch(setupDocumentForReview(document, fuel))
  expect(getDocuments().activeDocument).toMatchObject({
    initialValues: { photo: path, truck: { displayName: 'T7' } },
    initializationTime: null,
  })
})

test("a document is uploaded without a file that isn't one of its photos", async () => {
  const { backend, db, dispatch } = await startWithSchemes(fuel)
  // The file exists, but its name lacks the prefix of document photos and it lies outside the
  // library where they are kept.
  const path = `${files.documents}/private.txt`
  await files.write(path, 'private')
  const value = new DocumentFileResponseValue({ path })
  const response = new FormResponse({ type: 'file', name: 'photo', value, pristine: true })
  const document = await db.dispatch(
    saveDocument(new Document({ userId: 1, responses: [response] })),
  )
  // The rejection ends the upload as soon as its arguments are recorded. The text `seen` shows
  // that the backend call was reached and that nothing failed earlier.
  const send = vi.spyOn(backend, 'createDocument').mockRejectedValue(new Error('seen'))
  await expect(dispatch(uploadDocument(document.id!))).rejects.toThrow('seen')
  const [, form, photos] = send.mock.lastCall!
  // The response itself is still sent, with null in place of the file, and the collection of
  // photos is empty.
  expect([form, photos]).toMatchObject([{ responses: [{ value: null }] }, {}])
})
