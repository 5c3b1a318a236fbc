/*
 * Damages what the chat relies on, such as server responses, stored rows and the phone's disk, and
 * checks that messages are neither lost nor sent twice. Most of the tests restart the phone on the
 * same server and folder, so that the second phone finds what the first one left in its database.
 * The results are read from the phone's store, or from the office's side of the chat where
 * duplicates would show.
 */
import { discardMessage, sendMessage } from 'app/actions/messaging'
import { spoken } from 'app/platform/speech/index.node'
import { startChat, until } from 'simulation/testing/chat'
import { advanceTime } from 'simulation/testing/clock'
import { changeRows } from 'simulation/testing/damage'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { corruptResponse } from 'simulation/testing/faults'
import { startPhoneOf } from 'simulation/testing/office'
import { expect, test, vi } from 'vitest'

interface Answer {
  hasLater: boolean
  items: { index: number }[]
}

test('a corrupted message is downloaded again with the next one', async () => {
  const { driver, getState, office, server } = await startChat()
  const getTexts = () => getState().messages.chatChannels[0].channelMessages.map(({ text }) => text)
  corruptResponse(server, '/v1/chat/news', news => {
    // Without its index, the message has no place in the channel, so the phone has to get it
    // again.
    for (const { value } of news.events) if (value.body === 'Call me') value.index = null
  })
  // The first message still arrives through the request that is already open.
  await office.writeMessage({ ...driver, text: 'Dock 4 is open' })
  await until(() => getTexts()[0] === 'Dock 4 is open')
  await office.writeMessage({ ...driver, text: 'Call me' })
  await office.writeMessage({ ...driver, text: 'Thanks' })
  await until(() => spoken.length === 3)
  // The newest message comes first, so the repaired one must sit between the other two.
  expect(getTexts().slice(0, 3)).toEqual(['Thanks', 'Call me', 'Dock 4 is open'])
})

test.each(['attributes = NULL', "chatChannelSid = ''"])(
  'a message that was stored with %s is sent once',
  async damage => {
    const { dispatch, end, folder, network, server } = await startChat()
    network.isOff = true
    await dispatch(sendMessage(null, { text: 'At the gate' }))
    // End the phone before changing its rows, so that the damage is first seen by the next phone,
    // which reads them at its start.
    await end()
    await changeRows(folder, `UPDATE chatMessage SET ${damage}`)
    const { getState } = await startPhoneOf(server, folder)
    await until(() => getState().messages.unsentMessages.length === 0)
    const [channel] = await server.office.getChannels()
    // An empty list of unsent messages could also mean that the message was dropped. The count of
    // 1 rules out both a loss and a duplicate.
    expect(channel!.messages.filter(({ text }) => text === 'At the gate')).toHaveLength(1)
  },
)

test.each<[string, (answer: Answer) => void]>([
  ['/v1/chat/channel', answer => Object.assign(answer, { sid: 'another' })],
  [
    '/v1/chat/messages',
    answer => {
      // The answer promises later messages, but all of them have the same index. A download that
      // goes on while hasLater is true would never get further.
      answer.hasLater = true
      for (const message of answer.items) message.index = 2
    },
  ],
])('an invalid response from %s is not requested again and again', async (path, spoil) => {
  const { dispatch, driver, end, folder, network, office, server } = await startChat()
  network.isOff = true
  // Send two messages, because the first one may already have been tried.
  for (const text of ['At the gate', 'Empty']) await dispatch(sendMessage(null, { text }))
  await end()
  await office.writeMessage({ ...driver, text: 'Dock 4 is open' })
  corruptResponse(server, path, spoil)
  const asked = vi.spyOn(server, 'answer')
  const { getState } = await startPhoneOf(server, folder)
  await until(() => getState().messages.unsentMessages.length === 0)
  // The limit is generous. It is there to tell a normal number of requests from an endless loop.
  expect(asked.mock.calls.length).toBeLessThan(100)
})

test('a full phone sends waiting messages, and can discard one whose channel is gone', async () => {
  const { db, dispatch, getState, network, office } = await startChat()
  const channel = getState().messages.chatChannels[0].chatChannel.twilioSid
  const getUnsent = () => getState().messages.unsentMessages
  const writeOffline = async () => {
    network.isOff = true
    await dispatch(sendMessage(channel, { text: 'At the gate' }))
  }
  await writeOffline()
  // The message can be sent, but its row can't be updated, and it still has to leave the list of
  // unsent messages.
  await fillDisk(db, 'chatMessage', 'UPDATE')
  network.isOff = false
  await until(() => getUnsent().length === 0)

  await makeRoom(db)
  await writeOffline()
  // Now deleting fails instead, so discarding has to work in the store even if the row stays
  // behind.
  await fillDisk(db, 'chatMessage', 'DELETE')
  await office.removeChannel({ channel })
  network.isOff = false
  await until(() => getUnsent()[0]?.sendStatus === 'stranded')
  await dispatch(discardMessage(getUnsent()[0]))
  expect(getUnsent()).toEqual([])
})

test('a message that a full phone has sent is not sent to a second channel after a restart', async () => {
  const { driver, end, folder, office, server } = await startChat()
  await end()
  const full = await startPhoneOf(server, folder, { isOff: true })
  await full.dispatch(sendMessage(null, { text: 'At the gate' }))
  // With both changes blocked, the phone can't record that the message was sent. Its row still
  // looks unsent after the restart.
  for (const change of ['UPDATE', 'DELETE'] as const) await fillDisk(full.db, 'chatMessage', change)
  full.network.isOff = false
  await until(() => full.getState().messages.chatChannels.length > 0)
  // A minute is as long as the longest pause of getPause, which gives a repeated attempt time to
  // happen.
  await advanceTime({ minutes: 1 })
  const [first] = await office.getChannels()
  // The driver is no longer in the first channel, so sending the leftover row again would take a
  // second one.
  await office.removeMember({ channel: first!.id, ...driver })
  await makeRoom(full.db)
  await full.end()
  const { getState } = await startPhoneOf(server, folder)
  await until(() => getState().messages.unsentMessages.length === 0)
  // Count over all channels, because a duplicate would be in another channel than the original.
  const messages = (await office.getChannels()).flatMap(channel => channel.messages)
  expect(messages.filter(({ text }) => text === 'At the gate')).toHaveLength(1)
})
