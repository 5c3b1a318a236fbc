import { spoken } from 'app/platform/speech/index.node'
import { startChat, until } from 'simulation/testing/chat'
import { garble } from 'simulation/testing/faults'
import { expect, test } from 'vitest'

test('a message that came garbled comes again with the next one', async () => {
  const { driver, getState, office, server } = await startChat()
  const getTexts = () =>
    getState().messages.chatChannels[0]!.channelMessages.map(({ text }) => text)
  garble(server, '/v1/chat/news', news => {
    for (const { value } of news.events) if (value.body === 'Call me') value.index = null
  })
  // The first still comes by the request that is already held.
  await office.writeMessage({ ...driver, text: 'Dock 4 is open' })
  await until(() => getTexts()[0] === 'Dock 4 is open')
  await office.writeMessage({ ...driver, text: 'Call me' })
  await office.writeMessage({ ...driver, text: 'Thanks' })
  await until(() => spoken.length === 3)
  expect(getTexts().slice(0, 3)).toEqual(['Thanks', 'Call me', 'Dock 4 is open'])
})
