import { isDeepStrictEqual } from 'node:util'
import { sendMessage } from 'app/actions/messaging'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { copyDataFolder } from 'simulation/testing/application'
import { pass, startClock } from 'simulation/testing/clock'
import { startPhoneOf, startPhoneWithOffice } from 'simulation/testing/office'
import { expect, test } from 'vitest'

type Phone = Awaited<ReturnType<typeof startPhoneOf>>

/** With the driver logged in to the chat, and a dispatcher who only writes what the test says. */
async function start() {
  startClock('2024-03-04T12:00:00Z')
  const phone = await startPhoneWithOffice()
  await phone.office.setDispatcher({ is_quiet: true })
  await until(() => phone.getState().messages.chatChannels.length > 0)
  return phone
}

async function until(isTrue: () => boolean) {
  for (let seconds = 0; !isTrue(); seconds++) {
    if (seconds > 300) throw new Error('it does not come true')
    await pass({ seconds: 1 })
  }
}

/** What the driver has written in this test, oldest first. */
const getTexts = ({ getState }: Phone) =>
  getState()
    .messages.chatChannels[0]?.channelMessages.filter(({ attributes }) => attributes?.message_id)
    .map(({ text, sendStatus }) => `${text} ${sendStatus}`)
    .reverse()

async function getTextsOfOffice({ office }: BackendServer) {
  const [channel] = await office.getChannels()
  return channel!.messages.filter(({ attributes }) => attributes.message_id).map(({ text }) => text)
}

test.each([
  ['before the first is sent', []],
  ['when the first has arrived, before its answer', ['At the gate']],
  ['the same, and the application is killed', ['At the gate']],
])('two messages arrive once and in order although the line is cut %s', async (when, arrived) => {
  let phone: Phone = await start()
  const { network, server } = phone as Awaited<ReturnType<typeof start>>
  const cut = () => {
    network.isOff = true
  }
  if (arrived.length === 0) cut()
  else server.chat.addListener('message', cut)
  await phone.dispatch(sendMessage(null, { text: 'At the gate' }))
  await phone.dispatch(sendMessage(null, { text: 'Empty' }))
  const both = ['At the gate failed', 'Empty unsent']
  await until(() => isDeepStrictEqual(getTexts(phone), both))
  server.chat.removeListener('message', cut)
  await pass({ minutes: 3 })
  expect(getTexts(phone)).toEqual(both)
  expect(await getTextsOfOffice(server)).toEqual(arrived)

  if (when.endsWith('killed')) {
    const folder = copyDataFolder(phone.folder)
    await phone.end()
    phone = await startPhoneOf(server, folder, { isOff: true })
    await pass({ minutes: 3 })
    const { unsentMessages } = phone.getState().messages
    expect(unsentMessages.map(({ text }) => text)).toEqual(['At the gate', 'Empty'])
  }
  phone.network.isOff = false
  await until(() => phone.getState().messages.unsentMessages.length === 0)
  await pass({ minutes: 3 })
  expect(getTexts(phone)).toEqual(['At the gate sent', 'Empty sent'])
  expect(await getTextsOfOffice(server)).toEqual(['At the gate', 'Empty'])
})
