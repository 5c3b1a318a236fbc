// @vitest-environment happy-dom
import { sendMessage } from 'app/actions/messaging'
import { markUserAsLoggedOut } from 'app/actions/profile'
import { copied } from 'app/platform/clipboard/index.node'
import { act } from 'react'
import { startPhoneWithOffice } from 'simulation/testing/office'
import { drawScreen, press, see, waitFor } from 'simulation/testing/screen'
import { expect, test } from 'vitest'
import { StrandedMessage } from './StrandedMessage'

test('a message whose chat is gone comes back to its driver alone', async () => {
  const phone = await startPhoneWithOffice()
  await drawScreen(phone, <StrandedMessage />)
  await act(async () => phone.dispatch(sendMessage('gone', { text: 'At the gate' })))
  await see('At the gate')
  await press('COPY TEXT')
  expect(copied).toEqual(['At the gate'])
  await act(async () => phone.dispatch(markUserAsLoggedOut()))
  await waitFor(() => !document.body.textContent!.includes('At the gate'))
})
