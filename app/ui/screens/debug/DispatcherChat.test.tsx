// @vitest-environment happy-dom
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { drawScreen, press, see, type, waitFor } from 'simulation/testing/screen'
import { test } from 'vitest'
import { DispatcherChat } from './DispatcherChat'

test('the dispatcher can send preformatted text and add a driver to the channel', async () => {
  const phone = await startPhoneWithDriver()
  const { chat, db, office } = await phone.backend.DEBUGGetServer()
  // The channel starts without drivers, which is what makes "No drivers" appear and offers Priya
  // as "Add" instead of "Remove".
  const { id } = await office.createChannel({ name: 'Omaha', driver_emails: [] })
  await drawScreen(phone, <DispatcherChat channelSid={id} onBack={() => {}} />)
  await see('No drivers')
  // Opens the attributes field, already filled with the "pre" format that the sent message must
  // carry.
  await press('ATTRIBUTES')
  await type('Write a message', 'DOCK 4')
  // Typing in the toolbar has to reach the server before the message is sent.
  await waitFor(() => chat.isTyping(db.channels.get(id)!, 'dispatcher'))
  await press('Send')
  // Sending is asynchronous, so the server's messages are polled until both text and format match.
  await waitFor(() =>
    chat
      .getMessages(id)
      .some(({ text, attributes }) => text === 'DOCK 4' && attributes.format === 'pre'),
  )
  await press('MEMBERS')
  await press('Add Priya Sandoval')
  await see('Priya Sandoval')
})
