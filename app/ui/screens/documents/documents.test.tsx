// @vitest-environment happy-dom
import { setDocumentSchemes, setDocuments } from 'app/actions/document'
import { forceSync } from 'app/actions/sync'
import { Document, DocumentScheme } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { refuse } from 'simulation/testing/faults'
import { startLoggedInPhone } from 'simulation/testing/office'
import { fileReceipt } from 'simulation/testing/papers'
import { drawScreen, findControls, getName, press, see, waitFor } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { Documents } from './Documents'
import { DocumentsNavigator } from './Navigator'

/**
 * The smallest form used here that can be opened: one page without fields.
 */
const template = '<Form title="A" totalPages="1"><Page pageNumber="1"/></Form>'
/**
 * Names are assigned by position, so they must keep the order of the array. Each title equals the
 * id, which makes the row for plain read 'Create plain'.
 */
const [plain, placed, broken, old] = [
  { remoteId: 'plain', template },
  { remoteId: 'placed', template, requiresLocation: true },
  { remoteId: 'broken' },
  { remoteId: 'old', template, isArchived: true },
].map(values => new DocumentScheme({ ...values, title: values.remoteId }))

/**
 * Draws the screen alone, with spies in place of navigation, so a test can tell from the calls
 * whether the driver would have left the list.
 */
async function draw() {
  const phone = await startLoggedInPhone()
  const exits = { onShowMenu: vi.fn(), onNew: vi.fn(), onDocument: vi.fn() }
  await drawScreen(phone, <Documents {...exits} />)
  return { ...phone, ...exits }
}

test("a new document opens, or the driver sees why it can't", async () => {
  const { dispatch, onNew } = await draw()
  await see('Create Fuel Receipt')
  dispatch(setDocumentSchemes([broken, placed, plain, old]))
  // broken has no template, and placed asks for a location that this phone doesn't have.
  for (const [name, reason] of [
    ['broken', 'Form does not have the node tree'],
    ['placed', 'Document placed requires location but it is currently unavailable.'],
  ]) {
    await press(`Create ${name}`)
    await see(reason)
    await press('DISMISS')
  }
  expect(onNew).not.toHaveBeenCalled()
  await press('Create plain')
  await waitFor(() => onNew.mock.calls.length === 1, 'the form')

  // The only form left is archived, so the list counts as empty although the store still holds a
  // scheme.
  dispatch(setDocumentSchemes([old]))
  await see('There are no pre-defined documents available.\nPull down to refresh.')
})

test("a created document shows the carrier's local time, and opens if its form is known", async () => {
  const { dispatch, getState, onDocument } = await draw()
  await press('CREATED DOCUMENTS')
  await see("You don't have any documents created in the last 15 days.")
  const createdAt = Temporal.Instant.from('2024-07-05T04:30Z')
  dispatch(setDocumentSchemes([old]))
  dispatch(
    setDocuments([
      new Document({ id: 1, createdAt, schemeRemoteId: 'old' }),
      new Document({ id: 2, createdAt, schemeRemoteId: 'gone', title: 'Lost form' }),
    ]),
  )
  // 04:30 UTC on July 5 is 11:30pm on July 4 in a zone five hours behind UTC, so both day and hour
  // depend on the carrier's zone. The document has no title, hence the plain 'Document' at the
  // end.
  await see('JUL4THURSDAY11:30pmDocument')
  await see('Lost form')
  // The row is visible but not among the controls, because the form 'gone' is unknown.
  expect(findControls().filter(control => getName(control).includes('Lost form'))).toEqual([])
  // Both rows show JUL, but only the first document's row can be pressed. Its form is archived,
  // which must not keep it from opening.
  await press('JUL')
  await waitFor(() => onDocument.mock.calls.length === 1, 'the document')
  expect(getState().documents.activeDocument).toMatchObject({ initializationTime: null })
})

test('a failed refresh shows an error', async () => {
  const { server } = await draw()
  // Refuses just the request for document schemes, which is what a refresh of the first list asks
  // for.
  refuse(server, 'document_schemes(', 'InternalError')
  await press('REFRESH')
  await see('XRID: ')
})

test('a refused document is marked as not sent until a refresh sends it again', async () => {
  const { dispatch, server } = await draw()
  await dispatch(fileReceipt('Topeka'))
  const stopFault = refuse(server, 'create_document', 'InternalError')
  await dispatch(forceSync([SyncResources.UPLOAD_DOCUMENTS]))
  // The server accepts documents again from here on. The document still stays marked until the
  // refresh makes the phone forget the refusal.
  stopFault()
  await press('CREATED DOCUMENTS')
  await see('Fuel ReceiptNot sent yet')
  await press('REFRESH')
  await waitFor(() => !document.body.textContent!.includes('Not sent yet'))
  // Exactly one record: the refused attempt stored nothing, and the refresh did not send the
  // document twice.
  expect(server.db.documents.all()).toHaveLength(1)
})

test("submitting a document opens the list of created documents, but canceling it doesn't", async () => {
  const phone = await startLoggedInPhone()
  const permit = new DocumentScheme({ remoteId: 'permit', title: 'Permit', template })
  phone.dispatch(setDocumentSchemes([permit]))
  await drawScreen(phone, <DocumentsNavigator />)
  await press('Create Permit')
  await press('CANCEL')
  // The second round proves that the list switches again after another submission. It would fail
  // if both submissions passed the same object. The first press also shows that canceling left the
  // forms on display.
  for (let i = 0; i < 2; i++) {
    await press('Create Permit')
    await press('SUBMIT')
    // 'Permit' is also part of 'Create Permit', so the form list has to be gone before the next
    // check means anything.
    await waitFor(() => !document.body.textContent!.includes('Create Permit'), 'the other list')
    await see('Permit')
    await press('CREATE A DOCUMENT')
  }
})
