/*
 * Runs a simulated phone against a simulated backend and office, and checks that chat messages
 * survive lost connections, logouts and restarts, in order and without duplicates. A test usually
 * starts a logged-in phone, injects a fault into its network or server, acts as the driver or the
 * office, ends the fault and waits for the store to settle. What the phone believes comes from its
 * state, what really arrived from the office, and what was announced from `spoken`. That array is
 * shared by the tests, so those that use it empty it first. Time is simulated, so minutes of
 * retries have to be advanced explicitly.
 */
import { isDeepStrictEqual } from 'node:util'
import { discardMessage, loadUnsentMessages, sendAgain, sendMessage } from 'app/actions/messaging'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn, markUserAsLoggedOut } from 'app/actions/profile'
import { setCarrier } from 'app/actions/profile/storeActions'
import { sleep } from 'app/core/async/sleep'
import { getSid } from 'app/models/messaging/channelEntries'
import { spoken } from 'app/platform/speech/index.node'
import { checkUnreadMessagesForChannel } from 'app/reducers/messages'
import type { BackendServer } from 'simulation/backend/BackendServer'
import type { SwitchedNetwork } from 'simulation/backend/SwitchedNetwork'
import { demoDriver } from 'simulation/backend/seed'
import { copyDataFolder } from 'simulation/testing/application'
import { startChat, until } from 'simulation/testing/chat'
import { advanceTime, runTimersUntil } from 'simulation/testing/clock'
import { corruptResponse, delay, hang, loseResponse, refuse } from 'simulation/testing/faults'
import { startPhoneOf } from 'simulation/testing/office'
import { expect, onTestFinished, test, vi } from 'vitest'

/**
 * The wider of the two types: it fits a phone from `startChat` as well as one that was restarted
 * from a data folder.
 */
type App = Awaited<ReturnType<typeof startPhoneOf>>
type Phone = Awaited<ReturnType<typeof startChat>>

/**
 * Returns the function that ends the fault, as `loseResponse` does, so that a table of tests can
 * hold either.
 */
function switchOff(network: SwitchedNetwork) {
  network.isOff = true
  return () => {
    network.isOff = false
  }
}

/**
 * Turns off all timeouts, so that requests to a silent server wait forever. Returns a function that
 * turns them on again.
 */
function stopLimits() {
  // Taken before the stub replaces it. Otherwise the stub would call itself without end.
  const { setTimeout } = globalThis
  // Waits below 5000 ms keep their length, so that short pauses still work. A wait of 10,000 ms
  // becomes 1e9 ms, which is more than eleven days.
  vi.stubGlobal('setTimeout', (callback: () => void, ms = 0) =>
    setTimeout(callback, ms < 5000 ? ms : 1e9),
  )
  // Nothing aborts this controller, so a request that relies on the signal for its time limit gets
  // none.
  const limit = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(new AbortController().signal)
  const stopFault = () => {
    vi.unstubAllGlobals()
    limit.mockRestore()
  }
  // Restores the timers even if the test fails midway or ignores the returned function.
  onTestFinished(stopFault)
  return stopFault
}

/** Returns the driver's messages from this test with their status, oldest first. */
const getTexts = ({ getState }: App) =>
  getState()
    .messages.chatChannels[0]?.channelMessages.filter(({ attributes }) => attributes?.message_id)
    .map(({ text, sendStatus }) => `${text} ${sendStatus}`)
    .reverse()

/**
 * Shows what has reached the server, whatever status the phone gives it. The texts come oldest
 * first, so they can be compared with `getTexts` without reversing them.
 */
async function getTextsOfOffice({ office }: BackendServer) {
  const [channel] = await office.getChannels()
  return channel!.messages.filter(({ attributes }) => attributes.message_id).map(({ text }) => text)
}

// Each case names the moment of the cut and the texts that the office holds while the phone is
// offline. A name that ends in "killed" also makes the test restart the app.
test.each([
  ['before the first is sent', []],
  ['when the first has arrived, before the response', ['At the gate']],
  ['when the first has arrived, and the app is killed', ['At the gate']],
])('two messages arrive once and in order if the connection is lost %s', async (when, arrived) => {
  let phone: App = await startChat()
  const { network, server } = phone as Phone
  const cut = () => {
    network.isOff = true
  }
  const write = vi.spyOn(server.chat, 'write')
  // With the listener, the network goes down as the server reports the first message. The office
  // then has it, while the phone gets no response and has to treat it as failed.
  if (arrived.length === 0) cut()
  else server.chat.addListener('message', cut)
  await phone.dispatch(sendMessage(null, { text: 'At the gate' }))
  await phone.dispatch(sendMessage(null, { text: 'Empty' }))
  // The second message stays untried behind the failed one. Sending it first would break the
  // order.
  const both = ['At the gate failed', 'Empty unsent']
  await until(() => isDeepStrictEqual(getTexts(phone), both))
  // The listener would otherwise cut the network again as soon as the second message arrives.
  server.chat.removeListener('message', cut)
  // Retries get time to run without a connection. They may change neither the statuses nor what
  // the office has.
  await advanceTime({ minutes: 3 })
  expect(getTexts(phone)).toEqual(both)
  expect(await getTextsOfOffice(server)).toEqual(arrived)

  if (when.endsWith('killed')) {
    // Copied before `end`, so that the folder is as a killed app leaves it, without anything that
    // an orderly end might still write.
    const folder = copyDataFolder(phone.folder)
    await phone.end()
    // Starting offline proves that the queue comes back from the folder and not from the server.
    phone = await startPhoneOf(server, folder, { isOff: true })
    await advanceTime({ minutes: 3 })
    const { unsentMessages } = phone.getState().messages
    expect(unsentMessages.map(({ text }) => text)).toEqual(['At the gate', 'Empty'])
  }
  // After a restart `phone` is a different object, so the `network` from above would belong to the
  // phone that has ended.
  phone.network.isOff = false
  await until(() => phone.getState().messages.unsentMessages.length === 0)
  // Leaves time for a late duplicate to show up before the messages are counted.
  await advanceTime({ minutes: 3 })
  expect(getTexts(phone)).toEqual(['At the gate sent', 'Empty sent'])
  expect(await getTextsOfOffice(server)).toEqual(['At the gate', 'Empty'])
  // Not every server would recognize a message that arrives twice.
  expect(write).toHaveBeenCalledTimes(2)
})

test('a refused message does not hold up the next one, and can be sent again', async () => {
  const phone = await startChat()
  const { dispatch, getState, server } = phone
  await dispatch(sendMessage(null, { text: 'x'.repeat(40_000) }))
  await dispatch(sendMessage(null, { text: 'Empty' }))
  // Both messages were queued. The one that remains is the refused one, since a refusal doesn't
  // remove a message from the queue.
  await until(() => getState().messages.unsentMessages.length === 1)
  expect(await getTextsOfOffice(server)).toEqual(['Empty'])
  const [refused] = getState().messages.unsentMessages
  // The queue and the channel share one object. It stands at index 0, the place of the newest
  // message, although the other text was written later.
  expect(getState().messages.chatChannels[0].channelMessages[0]).toBe(refused)
  expect(refused).toMatchObject({ sendStatus: 'refused' })

  await dispatch(sendAgain(refused!))
  expect(getState().messages.unsentMessages[0]).toMatchObject({ sendStatus: 'unsent' })
  // The text is still too long, so a second refusal shows that the message really went out again.
  await until(() => getState().messages.unsentMessages[0]?.sendStatus === 'refused')
})

test.each([true, false])(
  'a message whose channel is gone is kept until the driver has seen it (offline: %s)',
  async isOffline => {
    const { dispatch, driver, getState, network, office, server } = await startChat()
    // Noted now, because the channel is about to disappear from the state.
    const { twilioSid: channel } = getState().messages.chatChannels[0].chatChannel
    if (isOffline) {
      network.isOff = true
    } else {
      // The phone isn't notified that the channel is gone.
      const { hangs } = hang(server, '/v1/chat/news')
      // The channel may be removed only after a request for news is stuck, which `hangs` reports.
      // Otherwise the phone could still hear of the removal.
      await office.writeMessage({ ...driver, text: 'Dock 4 is open' })
      await hangs
    }
    await office.removeChannel({ channel })
    await dispatch(sendMessage(channel, { text: 'At the gate' }))
    await advanceTime({ minutes: 1 })
    // Matters for the offline case only, as the other phone has kept its connection.
    network.isOff = false
    await until(() => getState().messages.unsentMessages[0]?.sendStatus === 'stranded')
    expect(getState().messages.chatChannels.map(getSid)).not.toContain(channel)
    await dispatch(discardMessage(getState().messages.unsentMessages[0]))
    // Loading the queue again shows that the discarded message doesn't come back from storage.
    await dispatch(loadUnsentMessages())
    expect(getState().messages.unsentMessages).toEqual([])
  },
)

test.each([
  ['the phone was offline', ({ network }: Phone) => switchOff(network)],
  // This makes the phone log in to the chat again.
  ['no response arrived from the chat', ({ server }: Phone) => loseResponse(server, '/v1/chat/')],
])('messages written while %s are all announced, and the channel stays open', async (_, cut) => {
  const phone = await startChat()
  const { getState, office, driver, subscribe } = phone
  const getEntry = () => getState().messages.chatChannels[0]
  const before = getEntry().channelMessages.length
  let wasEmpty = false
  // Sees the states in between. A channel that vanished for a moment and came back would pass a
  // check made only at the end.
  subscribe(() => {
    wasEmpty ||= getState().messages.chatChannels.length === 0
  })
  const stopFault = cut(phone)
  await advanceTime({ minutes: 10 })
  const texts = Array.from({ length: 140 }, (_, number) => `Load ${number}`)
  for (const text of texts) await office.writeMessage({ ...driver, text })
  // Emptied in place because it is an imported array, and before the fault ends, so that no
  // announcement of the new messages is lost.
  spoken.length = 0
  stopFault()
  // Accepts more than the expected number, so that duplicates reach the exact comparison below
  // instead of making this wait time out.
  await until(() => spoken.length >= texts.length)
  await advanceTime({ minutes: 5 })
  expect(wasEmpty).toBe(false)
  const messages = getEntry().channelMessages
  // The indexes must run from 0 without a gap or a repetition. With 3 messages before, they would
  // be 0 to 142.
  expect(messages.map(({ index }) => index).reverse()).toEqual(
    Array.from({ length: before + texts.length }, (_, index) => index),
  )
  // Removes everything up to the last colon and space, so "Someone says: Load 7" becomes "Load 7".
  expect(spoken.map(text => text.replace(/.*: /, ''))).toEqual(texts)
})

test.each<[string, (phone: Phone) => void]>([
  [
    'slow and others keep reading',
    ({ getState, server, subscribe }) => {
      let index = 0
      // Holds a response back until the store has new channel data, so that reading goes on during
      // each delayed load.
      const hearOfReading = () =>
        new Promise<void>(resolve => {
          const { chatChannels } = getState().messages
          const stop = subscribe(() => {
            if (getState().messages.chatChannels === chatChannels) return
            stop()
            resolve()
          })
          // Must follow `subscribe`, or a quick change could be missed and the promise would stay
          // open. The index runs from 0 to 4 and starts over, so it differs from call to call.
          server.chat.read(server.db.channels.all()[0], 'dispatcher', index++ % 5)
        })
      delay(server, '/v1/chat/members', hearOfReading)
    },
  ],
  [
    'bad',
    ({ server }) => {
      let count = 0
      // Spoils every fourth full page. Shorter pages aren't counted, because `&&` stops before the
      // increment. A load that began anew after each bad page would not get past three good ones
      // in a row.
      corruptResponse(server, '/v1/chat/messages', page => {
        if (page.items.length === 100 && ++count % 4 === 0) page.items = null
      })
    },
  ],
])('all messages from a long absence arrive even if the connection is %s', async (_, spoil) => {
  const phone = await startChat()
  const { getState, network, server } = phone
  const getMessages = () => getState().messages.chatChannels[0].channelMessages
  const before = getMessages().length
  network.isOff = true
  // These are more messages than the server keeps as news.
  const channel = server.db.channels.all()[0]
  for (let count = 0; count < 1100; count++) server.chat.write(channel, 'dispatcher', 'Load')
  await server.db.save()
  // The fault has to be in place before the network returns, so that the first requests already
  // meet it.
  spoil(phone)
  network.isOff = false
  await until(() => getMessages().length === before + 1100)
})

test('changes made while a channel loads override the older response', async () => {
  const phone = await startChat()
  const { driver, folder, office, server } = phone
  // Only a restarted phone has to load its channel again, and the delay must be set up before it
  // does.
  await phone.end()
  delay(server, '/v1/chat/members', () => sleep(4000))
  const { getState } = await startPhoneOf(server, folder)
  await until(() => getState().messages.expectedChannels.length > 0)
  // Two of the four seconds pass, so the office makes its changes while the response is still on
  // its way.
  await advanceTime({ seconds: 2 })
  spoken.length = 0
  await office.readMessages({ ...driver, index: 2 })
  await office.writeMessage({ ...driver, text: 'Dock 4 is open' })
  await until(() => getState().messages.chatChannels.length > 0)
  const dispatcher = getState().messages.chatChannels[0].channelMembers[0]
  expect(dispatcher).toMatchObject({ role: 'dispatcher', lastConsumedMessageIndex: 2 })
  await until(() => getState().messages.expectedChannels.length === 0)
  // Leaves time for a second announcement, which the exact list below would reveal.
  await advanceTime({ seconds: 10 })
  expect(spoken).toEqual(['Ruth Calloway says: Dock 4 is open'])
})

test('a silent chat server does not delay the logout, and unsent messages wait for their driver', async () => {
  const { dispatch, getState, server } = await startChat()
  const { hangs, stopFault } = hang(server, '/v1/chat/send')
  // Without time limits, a logout that waited for the stuck request would not end.
  const allowLimits = stopLimits()
  await dispatch(sendMessage(null, { text: 'At the gate' }))
  await dispatch(sendMessage(null, { text: 'Empty' }))
  // The first message must be under way at the logout, and the second still queued behind it.
  await hangs
  await dispatch(markUserAsLoggedOut())
  expect(getState().messages).toMatchObject({ chatChannels: [], connectionState: null })
  stopFault()
  allowLimits()

  const logIn = async (email: string) => {
    await dispatch(login({ ...demoDriver, email }))
    await dispatch(markUserAsLoggedIn())
    await until(() => getState().messages.chatChannels.length > 0)
  }
  await logIn('codriver@korvanta.example')
  await advanceTime({ minutes: 2 })
  // The co-driver must neither see nor send the message that still waits. The first one had
  // already left the phone, so the office has it.
  expect(getState().messages.unsentMessages).toEqual([])
  expect(await getTextsOfOffice(server)).toEqual(['At the gate'])
  await runTimersUntil(dispatch(markUserAsLoggedOut()))
  await logIn(demoDriver.email)
  await until(() => getState().messages.unsentMessages.length === 0)
  expect(await getTextsOfOffice(server)).toEqual(['At the gate', 'Empty'])
})

// Covers both a chat server that is silent altogether and a backend that doesn't answer the
// request for the chat's token.
test.each(['/v1/chat/', 'renew_twilio_access_token'])(
  'neither login nor logout waits for a silent %s',
  async name => {
    const { dispatch, getState, server } = await startChat()
    await dispatch(markUserAsLoggedOut())
    const { hangs } = hang(server, name)
    stopLimits()
    await dispatch(login(demoDriver))
    await dispatch(markUserAsLoggedIn())
    // Makes sure that a request is stuck, so that the logout has something it could wrongly wait
    // for.
    await hangs
    await dispatch(markUserAsLoggedOut())
    expect(getState().user?.isLoggedIn).toBe(false)
  },
)

test('the chat login is retried until it works, and earlier messages are then sent', async () => {
  const { dispatch, getState, server } = await startChat()
  await dispatch(markUserAsLoggedOut())
  const stopFault = refuse(server, 'renew_twilio_access_token', 'InternalError')
  await dispatch(login(demoDriver))
  await dispatch(markUserAsLoggedIn())
  // Written while there is no channel at all, so the message has to wait until the login works and
  // a channel is loaded.
  await dispatch(sendMessage(null, { text: 'At the gate' }))
  await advanceTime({ minutes: 10 })
  expect(getState().messages).toMatchObject({ isOnline: false, chatChannels: [] })
  stopFault()
  await advanceTime({ minutes: 1 })
  await until(() => getState().messages.unsentMessages.length === 0)
  expect(await getTextsOfOffice(server)).toEqual(['At the gate'])
  // Ten minutes of failed logins must not count as an error that stops the app.
  expect(getState().app.fatalError).toBeNull()
})

test('the chat follows the setting of the carrier, however often it changes', async () => {
  const { dispatch, getState } = await startChat()
  const carrier = getState().carrier!
  // An unrelated flag and an empty list alternate with the carrier's own flags, so the chat has to
  // react to changes in both directions.
  for (const featureFlags of [['navigation'], carrier.featureFlags, [], carrier.featureFlags]) {
    const changed = carrier.clone({ featureFlags })
    dispatch(setCarrier(changed))
    const expected = changed.isMessagingEnabled ? 'connected' : 'disabled'
    await until(() => getState().messages.connectionState === expected)
  }
})

test('a chat that the carrier switches on again is back soon, even if the clock was set back', async () => {
  const { dispatch, getState } = await startChat()
  const carrier = getState().carrier!
  dispatch(setCarrier(carrier.clone({ featureFlags: [] })))
  await advanceTime({ seconds: 1 })
  expect(getState().messages.chatChannels).toEqual([])
  // Sets the clock back by one day. A pause measured by the clock's time would now last a day
  // longer.
  vi.setSystemTime(Date.now() - 86_400_000)
  dispatch(setCarrier(carrier))
  await until(() => getState().messages.chatChannels.length > 0)
})

test("neither a picture without a text nor the driver's own message is read aloud", async () => {
  const { driver, getState, office } = await startChat()
  spoken.length = 0
  // The driver also writes from a tablet.
  const author = getState().user!.remoteId!
  await office.writeMessage({ ...driver, text: 'At the gate', author })
  await office.writeMessage({ ...driver, text: '' })
  // Comes last on purpose: once it is read aloud, the two messages before it have been passed
  // over.
  await office.writeMessage({ ...driver, text: 'Dock 4 is open' })
  await until(() => spoken.length > 0)
  expect(spoken).toEqual(['Ruth Calloway says: Dock 4 is open'])
})

test('a message appears before its author is loaded', async () => {
  const { driver, getState, office, server } = await startChat()
  const getNewest = () => getState().messages.chatChannels[0].channelMessages[0]
  // This request isn't released during the test, so the message has to appear without its author's
  // details.
  hang(server, '/v1/chat/user')
  await office.writeMessage({ ...driver, text: 'Scale closed', author: 'system' })
  await advanceTime({ seconds: 1 })
  expect(getNewest()).toMatchObject({ text: 'Scale closed' })
})

test('the store follows who reads, types, joins and leaves', async () => {
  const { driver, getState, office, server } = await startChat()
  const getEntry = () => getState().messages.chatChannels[0]
  const getDispatcher = () => getEntry().channelMembers.find(({ role }) => role === 'dispatcher')
  const { index } = await office.writeMessage({ ...driver, text: 'Dock 4 is open' })
  await office.setTyping(driver)
  await until(() => getEntry().typingMembers.length > 0)
  expect(getEntry().typingMembers).toEqual([getDispatcher()!.identity])
  // Typing and reading by the office leave the driver's own unread count alone, so the new message
  // still counts.
  expect(checkUnreadMessagesForChannel(getEntry(), getState().user)).toBeGreaterThan(0)
  await office.readMessages(driver)
  // Without an index, `readMessages` goes up to the newest message, which is the one just written.
  await until(() => getDispatcher()!.lastConsumedMessageIndex === index)

  const channel = getEntry().chatChannel.twilioSid
  const driver_email = 'codriver@korvanta.example'
  // The phone can't load the new member's name yet.
  const stopFault = loseResponse(server, '/v1/chat/user')
  await office.addMember({ channel, driver_email })
  await advanceTime({ seconds: 30 })
  stopFault()
  // The office adds the member once, so the phone itself must repeat the load that failed.
  await until(() => getEntry().channelMembers.length === 3)
  await office.removeMember({ channel, driver_email })
  await until(() => getEntry().channelMembers.length === 2)
})
