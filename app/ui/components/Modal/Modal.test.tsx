// @vitest-environment happy-dom

import { configureCategories } from 'app/core/logging'
import { BusyOverlay } from 'app/ui/components/BusyController'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { RouteContext } from 'app/ui/navigation/RouteContext'
import { act, type ReactNode, useState } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { Text } from 'react-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ModalProvider, ModalProxy } from '.'

let root: Root

beforeEach(() => {
  // Tells React that this environment supports `act`, which otherwise logs warnings.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  vi.useFakeTimers()
  root = createRoot(document.body)
})
// Unmounting inside `act` runs the cleanup of all effects before the next test creates a root on
// the same body.
afterEach(() => act(() => root.unmount()))

/**
 * Drawing again updates the same root, so the modal queue and its running transitions survive from
 * one call to the next.
 */
const draw = (content: ReactNode) =>
  act(() => root.render(<ModalProvider>{content}</ModalProvider>))
const getShown = () => document.body.textContent

/** Returns the text on screen 1 ms before each of these moments, and at the moment itself. */
function record(from: number, ...moments: number[]) {
  // Has to be the time that the test has already reached, because the fake clock isn't asked.
  let now = from
  // React only processes the effects of a timer between two steps.
  const waitUntil = (time: number) => {
    for (; now < time; now += 1) act(() => vi.advanceTimersByTime(1))
    return getShown()
  }
  // Gives two texts per moment. The moments have to ascend, because time can't go back.
  return moments.flatMap(moment => [waitUntil(moment - 1), waitUntil(moment)])
}

/**
 * All three proxies stay mounted and only `visible` changes, so hiding a prompt is not the same as
 * unmounting it.
 */
const prompts = (...shown: string[]) =>
  ['A', 'B', 'C'].map(name => (
    <ModalProxy key={name} visible={shown.includes(name)}>
      <Text>{name}</Text>
    </ModalProxy>
  ))

test('prompts show one after another, and a prompt that is hidden too early finishes entering first', () => {
  const trace: string[] = []
  configureCategories({
    root: { level: 'TRACE', handlers: [{ handle: record => trace.push(record.message) }] },
  })
  draw(prompts('A', 'B', 'C'))
  record(0, 100)
  // At 100 ms A is still entering, so it is only marked. It has entered at 300 and left at 600,
  // and B takes its place. C was still waiting and is dropped at once.
  draw(prompts('B'))
  expect(record(100, 300, 600, 900)).toEqual(['A', 'A', 'A', 'B', 'B', 'B'])
  draw(prompts())
  expect(record(900, 1200)).toEqual(['B', ''])
  // The IDs follow the order of the proxies: A is 1, B is 2, C is 3. The backdrop stays between A
  // and B, because B is already queued while A leaves.
  expect(trace).toEqual([
    'showing new backdrop',
    'marking for hide current modal=1',
    'removing pending modal=3',
    'showing modal=1',
    'finished showing modal=1',
    'showing modal=2',
    'starting teardown of active modal=2',
    'hiding backdrop',
    'finished showing modal=2',
  ])
})

const drawBusy = (...reasons: string[]) =>
  draw(<BusyOverlay isBusy={reasons.length > 0} reasons={reasons} />)

test('the reason for short work stays on screen long enough to be read', () => {
  drawBusy('SAVING')
  record(0, 100)
  drawBusy()
  // The work ends at 100 ms, but the text is still there at 599 and only gone at 600.
  expect(record(100, 300, 600)).toEqual(['SAVING', 'SAVING', 'SAVING', ''])
})

test('the busy overlay shows the newest reason, and leaves 300 ms after long work ends', () => {
  drawBusy('A')
  record(0, 200)
  drawBusy('A', 'B')
  expect(record(200, 900)).toEqual(['B', 'B'])
  drawBusy('A')
  expect(record(900, 1000)).toEqual(['A', 'A'])
  drawBusy()
  // The work ends at 1000. The overlay stays for 300 ms and takes another 300 to leave.
  expect(record(1000, 1600)).toEqual(['A', ''])
})

test('a busy overlay and a prompt are never visible at the same time', () => {
  const drawBoth = (isBusy: boolean, ...shown: string[]) =>
    draw(
      <BusyOverlay isBusy={isBusy} reasons={['SAVING']}>
        {prompts(...shown)}
      </BusyOverlay>,
    )
  drawBoth(true)
  record(0, 400)
  drawBoth(false, 'A')
  // A is requested at 400, but has to wait until the overlay has left at 1000.
  expect(record(400, 700, 1000)).toEqual(['SAVING', 'SAVING', 'SAVING', 'A'])
  record(1000, 1400)
  // No names are passed, so this also closes A. The overlay only enters once A has left, 300 ms
  // later.
  drawBoth(true)
  expect(record(1400, 1700)).toEqual(['A', 'SAVING'])
})

function PromptWithButton() {
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <TouchableOpacity aria-label="open" onPress={() => setOpen(true)} />
      <ModalProxy visible={isOpen} onRequestClose={() => setOpen(false)}>
        <TouchableOpacity aria-label="inside" />
      </ModalProxy>
    </>
  )
}

test('focus stays in the top modal, Escape closes it, and the focus returns to the screen', () => {
  draw(<PromptWithButton />)
  const button = document.querySelector<HTMLElement>('[aria-label=open]')!
  // The button needs the focus before the modal opens, so that there is a place for it to return
  // to.
  act(() => button.focus())
  act(() => button.click())
  expect(document.activeElement?.role).toBe('dialog')
  expect(button.closest('[inert]')).not.toBeNull()
  // Lets the modal finish entering, so that Escape makes it leave at once and it is gone by 600.
  record(0, 300)
  act(() => {
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  })
  record(300, 600)
  expect(button.closest('[inert]')).toBeNull()
  expect(document.activeElement).toBe(button)
})

test('a prompt on a covered screen waits until the screen is visible again', () => {
  const onRoute = (isCovered: boolean) => (
    <RouteContext value={{ isCovered, goBack: { current: undefined } }}>
      {prompts('A')}
    </RouteContext>
  )
  draw(onRoute(true))
  expect(record(0, 300)).toEqual(['', ''])
  draw(onRoute(false))
  expect(record(300, 700).at(-1)).toBe('A')
  // The prompt is still `visible` here. Being covered is enough to close it.
  draw(onRoute(true))
  expect(record(700, 1100).at(-1)).toBe('')
})
