// @vitest-environment happy-dom
import { setDocumentSchemes } from 'app/actions/document'
import { DocumentScheme } from 'app/models/ModelRegistry'
import { startPhoneWithOffice } from 'simulation/testing/office'
import { drawScreen, press, see, waitFor } from 'simulation/testing/screen'
import { test } from 'vitest'
import { DocumentsNavigator } from './Navigator'

test('a document that was handed in is shown among the created ones, one given up is not', async () => {
  const phone = await startPhoneWithOffice()
  const template = '<Form title="Permit" totalPages="1"><Page pageNumber="1"/></Form>'
  const permit = new DocumentScheme({ remoteId: 'permit', title: 'Permit', template })
  phone.dispatch(setDocumentSchemes([permit]))
  await drawScreen(phone, <DocumentsNavigator />)
  await press('Create Permit')
  await press('CANCEL')
  for (let i = 0; i < 2; i++) {
    await press('Create Permit')
    await press('SUBMIT')
    await waitFor(() => !document.body.textContent!.includes('Create Permit'), 'the other list')
    await see('Permit')
    await press('CREATE A DOCUMENT')
  }
})
