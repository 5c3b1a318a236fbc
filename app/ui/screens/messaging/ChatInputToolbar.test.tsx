// @vitest-environment happy-dom
import { createDeferred } from 'app/core/async/Deferred'
import { act } from 'react'
import { createStore } from 'redux'
import { drawScreen, press, type } from 'simulation/testing/screen'
import { expect, test } from 'vitest'
import { ChatInputToolbar } from './ChatInputToolbar'

test("a text that can't be sent returns to the field, above what was written since", async () => {
  // Stays pending, so that the test can write a second text before the first one fails.
  const sending = createDeferred()
  await drawScreen(
    createStore(() => ({}) as never),
    <ChatInputToolbar onChangeText={() => {}} onSend={() => sending.promise} />,
  )
  await type('Write a message', 'At the gate')
  await press('Send')
  await type('Write a message', 'Empty')
  // Rejecting inside act lets the toolbar put the text back and re-render before the field is
  // read.
  await act(async () => sending.reject(new Error('the phone is full')))
  expect(document.querySelector('textarea')!.value).toBe('At the gate\nEmpty')
})
