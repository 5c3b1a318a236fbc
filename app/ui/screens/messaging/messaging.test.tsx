// @vitest-environment happy-dom
import { SET_APP_STATE } from 'app/actions/app/types'
import { gotoMessaging } from 'app/actions/ui/appNavigation'
import { copied } from 'app/platform/clipboard/index.node'
import { act } from 'react'
import { ChatRefusal } from 'simulation/backend/chat/operations'
import { startLoggedInPhone } from 'simulation/testing/office'
import { drawScreen, findShown, press, see, type, waitFor } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { MessagingNavigator } from './Navigator'

/**
 * Vitest moves `vi.mock` above the imports, so the array its factory uses must be hoisted too.
 */
const drawn = vi.hoisted((): (string | null)[] => [])
vi.mock(import('./ChatBubble'), async importOriginal => {
  const { ChatBubble } = await importOriginal()
  return {
    ChatBubble: props => {
      // Records a text per render, so a message drawn twice is listed twice. The real bubble is
      // still rendered.
      drawn.push(props.message.text)
      return <ChatBubble {...props} />
    },
  }
})

/** Opens the list of chats, for a driver whose dispatcher has just written. */
async function open() {
  const phone = await startLoggedInPhone()
  await phone.office.setDispatcher({ is_quiet: true })
  await phone.dispatch(gotoMessaging({ fromMenu: false }))
  await drawScreen(phone, <MessagingNavigator />)
  // The message is written once the screen is drawn, so it has to arrive while the list is open.
  // Its line break lets later steps check that the conversation and the clipboard keep it.
  await phone.office.writeMessage({ ...phone.driver, text: 'Dock\n4 is open' })
  await see('Ruth Calloway (Dispatcher)Dock 4 is openJust now')
  return phone
}

/** Returns the office's data about its channel with the driver. */
async function askOffice({ office, getState }: Awaited<ReturnType<typeof open>>) {
  // Looks at the first channel alone, as the office has it, so the tests can tell what really
  // reached the office from what the phone shows.
  const [{ members, messages }] = await office.getChannels()
  const driver = members.find(({ identity }) => identity === getState().user?.remoteId)!
  return { driver, texts: messages.map(({ text }) => text), newest: messages.at(-1)!.index }
}

const pressKey = (element: Element, key: string, options = {}) =>
  act(async () => {
    // React listens at the root of the page, so the event must bubble to reach its handlers.
    element.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, ...options }))
  })

/**
 * Compares the start of the row, because the time and the status can follow the text.
 */
const findMessage = (text: string) =>
  waitFor(
    () =>
      [...document.querySelectorAll('[role=article]')].find(found =>
        found.textContent!.startsWith(text),
      ),
    `the message "${text}"`,
  )

test('the driver and the office can exchange messages', async () => {
  const phone = await open()
  const { office, driver } = phone
  await press('RCRuth Calloway (Dispatcher)Dock 4')
  await findMessage('Dock\n4 is open')

  await office.setTyping(driver)
  await waitFor(() => document.querySelector('[aria-label="Ruth Calloway is typing"]'))
  await type('Write a message', ' Backing in ')
  // The typing state takes a while to reach the office, so it is polled.
  await expect.poll(async () => (await askOffice(phone)).driver.is_typing).toBe(true)
  // Enter with Shift must not send, so the text stays in the box, spaces included.
  await pressKey(document.querySelector('textarea')!, 'Enter', { shiftKey: true })
  expect(document.querySelector('textarea')!.value).toBe(' Backing in ')
  await pressKey(document.querySelector('textarea')!, 'Enter')
  expect(document.querySelector('textarea')!.value).toBe('')
  await see('Backing inJust nowSent')
  await expect.poll(async () => (await askOffice(phone)).driver.is_typing).toBe(false)
  // The spaces around the typed text are removed before it is sent.
  expect((await askOffice(phone)).texts.at(-1)).toBe('Backing in')
  await office.readMessages(driver)
  await see('Seen by Ruth Calloway')
})

test('messages only count as read while the driver can see them', async () => {
  const phone = await open()
  // The driver has read everything when the read index is that of the newest message.
  const isAllRead = async () => {
    const { driver, newest } = await askOffice(phone)
    return driver.read_index === newest
  }
  const isMarked = () => findShown('[aria-label=Unread]').length > 0
  expect([await isAllRead(), isMarked()]).toEqual([false, true])
  // The app goes to the background before the chat is opened, so that opening it doesn't already
  // count as reading. `countNewlySeen` returns 0 unless the app is active.
  await act(async () => phone.dispatch({ type: SET_APP_STATE, appState: 'background' }))
  await press('RCRuth Calloway (Dispatcher)Dock 4')
  await findMessage('Dock\n4 is open')
  expect(await isAllRead()).toBe(false)
  await act(async () => phone.dispatch({ type: SET_APP_STATE, appState: 'active' }))
  // Coming back is enough for the message to count as read, without another press.
  await expect.poll(isAllRead).toBe(true)
  await press('BACK')
  await see('Dock 4 is open')
  await waitFor(() => !isMarked())
})

test('the Enter key opens a menu for copying a message or resending a refused one', async () => {
  const phone = await open()
  await press('RCRuth Calloway (Dispatcher)Dock 4')
  await pressKey(await findMessage('Dock\n4 is open'), 'Enter')
  await press('Copy Text')
  expect(copied).toEqual(['Dock\n4 is open'])

  // The refusal applies to the first attempt. The next call reaches the real `write`, so that
  // "Send Again" can succeed.
  vi.spyOn(phone.server.chat, 'write').mockImplementationOnce(() => {
    throw new ChatRefusal(413, 'the message is too long')
  })
  await type('Write a message', 'Backing in')
  await press('Send')
  await waitFor(() => phone.getState().messages.unsentMessages[0]?.sendStatus === 'refused')
  // Finds the row anew at each call, since its element may have been replaced in the meantime.
  const getColor = async () => getComputedStyle(await findMessage('Backing in')).backgroundColor
  const refusedColor = await getColor()
  await pressKey(await findMessage('Backing in'), 'Enter')
  await press('Send Again')
  await see('Backing inJust nowSent')
  expect(await getColor()).not.toBe(refusedColor)
  expect((await askOffice(phone)).texts.at(-1)).toBe('Backing in')
})

test('a key press re-renders no messages, and a new message only renders itself', async () => {
  const { office, driver } = await open()
  await press('RCRuth Calloway (Dispatcher)Dock 4')
  await findMessage('Dock\n4 is open')
  await type('Write a message', 'Backing')
  // Forgets what was drawn while the chat opened and the first word was typed, so that what
  // follows is measured alone.
  drawn.length = 0
  await type('Write a message', 'Backing in')
  expect(drawn).toEqual([])
  await office.writeMessage({ ...driver, text: 'Hurry' })
  await findMessage('Hurry')
  // A set, because the new message may be drawn more than once. "Dock" in it would mean that an
  // old row was drawn again.
  expect(new Set(drawn)).toEqual(new Set(['Hurry']))
})
