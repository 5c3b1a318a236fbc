/*
 * Checks how incoming messages are announced: the wording, the order, and the choice between
 * speech, chime and silence. Each test starts a fresh simulated phone, sends messages through the
 * real announcing action, and then looks at what the simulated speech and sound platforms have
 * recorded.
 */
import { ChatMessage, ChatMessageAuthor } from 'app/models/messaging/Messaging'
import { sound } from 'app/platform/sound'
import { played } from 'app/platform/sound/index.node'
import { speech } from 'app/platform/speech'
import { spoken } from 'app/platform/speech/index.node'
import { startPhone } from 'simulation/testing/phone'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { announceMessage, stopAnnouncements } from './announce'
import { checkTtsStatus, loadNotificationSound } from './notificationMethod'
import { SET_MESSAGING_TTS_OPTION } from './types'

let phone: Awaited<ReturnType<typeof startPhone>>

beforeEach(async () => {
  phone = await startPhone()
  await phone.dispatch(checkTtsStatus())
  await phone.dispatch(loadNotificationSound())
  // The recordings belong to imported modules and outlive a phone, so they are emptied for each
  // test.
  spoken.length = 0
  played.length = 0
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const ruth = new ChatMessageAuthor({ identity: 'r', firstName: 'Ruth', lastName: 'Calloway' })
const sam = new ChatMessageAuthor({ identity: 's' })

const receive = (text: string, { author = ruth, preformatted = false } = {}) =>
  phone.dispatch(
    announceMessage(
      author,
      new ChatMessage({ authorIdentity: author.identity, text, preformatted }),
    ),
  )

test("the author's name is read aloud unless the driver still remembers it", async () => {
  // Only the date is faked. Real timers keep running for anything that waits on them.
  vi.useFakeTimers({ toFake: ['Date'] })
  const at = (time: string) => vi.setSystemTime(`2024-03-10T${time}Z`)
  at('10:00:00')
  await receive('Dock 4 is open')
  // This is 15 minutes and 59 seconds after the first message, just under the limit of 16, so the
  // name is left out.
  at('10:15:59')
  await receive('Call me')
  // Exactly 16 minutes after the previous message, which is no longer under the limit, so the name
  // returns.
  at('10:31:59')
  await receive('Thanks')
  at('10:32:30')
  // The fixed text names nobody, so the next message needs the name again although Ruth wrote only
  // 61 seconds earlier.
  await receive('<table>', { preformatted: true })
  at('10:33:00')
  await receive('OK')
  // Sam has no name to read, but still replaces Ruth as the latest author, so her "Bye" is
  // introduced again.
  await receive('Hello', { author: sam })
  await receive('Bye')
  expect(spoken).toEqual([
    'Ruth Calloway says: Dock 4 is open',
    'Call me',
    'Ruth Calloway says: Thanks',
    'You have received a message from your fleet.',
    'Ruth Calloway says: OK',
    'New message: Hello',
    'Ruth Calloway says: Bye',
  ])
})

test("the author's name is read aloud with the next message if the first one failed", async () => {
  vi.spyOn(speech, 'say').mockRejectedValueOnce(new Error('not-allowed'))
  await Promise.all([receive('Dock 4'), receive('Dock 5')])
  expect(spoken).toEqual(['Ruth Calloway says: Dock 5'])
})

test('messages are read aloud one after the other, and none after a logout', async () => {
  // Speech that never finishes keeps the second message waiting until the announcements are
  // stopped.
  const say = vi.spyOn(speech, 'say').mockReturnValue(new Promise(() => {}))
  const announcements = [receive('Dock 4'), receive('Dock 5')]
  await vi.waitFor(() => expect(say).toHaveBeenCalledOnce())
  stopAnnouncements()
  await Promise.all(announcements)
  expect(say).toHaveBeenCalledOnce()
})

test.each([
  ['SPEECH', true, true, 'said'],
  ['SPEECH', false, true, ''],
  ['CHIME', true, true, 'chime'],
  ['CHIME', true, false, ''],
  ['OFF', true, true, ''],
])('option %s works with speech %s, chime %s', async (ttsOption, hasSpeech, hasChime, heard) => {
  const fail = async () => Promise.reject(new Error('broken'))
  // Setup has already found speech and chime working. The failure hits only the repeated check
  // below, which must therefore withdraw the earlier result.
  if (!hasSpeech) vi.spyOn(speech, 'getVoices').mockImplementationOnce(fail)
  if (!hasChime) vi.spyOn(sound, 'load').mockImplementationOnce(fail)
  await phone.dispatch(checkTtsStatus())
  await phone.dispatch(loadNotificationSound())
  phone.dispatch({ type: SET_MESSAGING_TTS_OPTION, ttsOption })
  await receive('Dock 4')
  expect(spoken.length > 0 ? 'said' : played.length > 0 ? 'chime' : '').toBe(heard)
})
