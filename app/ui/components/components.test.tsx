// @vitest-environment happy-dom

import type { ReactElement } from 'react'
import { flushSync } from 'react-dom'
import { createRoot, type Root } from 'react-dom/client'
import { Text, View } from 'react-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Button } from './Button'
import { getMeterArc } from './circle'
import { FontAwesomeIcon } from './GlyphIcons'
import { IconButton } from './IconButton'
import * as icons from './Icons'
import { NavHeader } from './NavHeader'

let root: Root

// Every test gets its own root, and unmounting it empties the body for the next one.
beforeEach(() => {
  root = createRoot(document.body)
})
afterEach(() => root.unmount())

/**
 * A plain render would only be scheduled. flushSync finishes it before the body is returned, so
 * tests can read the DOM at once. A second call in the same test replaces the earlier content.
 */
function draw(content: ReactElement) {
  flushSync(() => root.render(content))
  return document.body
}

/**
 * Reads the size from the computed style, so the values are strings such as '8px'.
 */
const getBox = (element: Element | null) => {
  const { width, height } = getComputedStyle(element!)
  return [width, height]
}

test('every named icon draws a picture or a glyph of its font', () => {
  // Taking these two out leaves the exports that the loop can draw without props.
  const { recolorIcon, IconWithNotificationBadge, ...named } = icons
  const body = draw(
    <View>
      {Object.entries(named).map(([name, Icon]) => (
        <Icon key={name} />
      ))}
    </View>,
  )
  // An icon with text is a glyph, and is blank if it fell back to the question mark. One without
  // text has to contain an image with a source.
  const blank = [...body.firstElementChild!.children].filter(icon =>
    icon.textContent ? icon.textContent === '?' : !icon.querySelector('img')?.src,
  )
  expect(blank).toEqual([])
})

test('an icon uses the size that its caller sets, unless it is 0', () => {
  const { ChevronRightIcon, TruckIcon } = icons
  expect(getBox(draw(<ChevronRightIcon />).firstElementChild)).toEqual(['8px', '12px'])
  // Setting only the width leaves the default height of 12.
  expect(getBox(draw(<ChevronRightIcon width={16} />).firstElementChild)).toEqual(['16px', '12px'])
  expect(getBox(draw(<TruckIcon width={0} />).firstElementChild)).toEqual(['16px', '16px'])
})

test('a glyph icon shows its glyph and text, and a question mark for an unknown name', () => {
  expect(draw(<FontAwesomeIcon name="coffee" />).textContent).toBe('\uf0f4')
  // Every object inherits `toString`, so a plain property lookup would find a function instead of
  // a missing glyph.
  expect(draw(<FontAwesomeIcon name={'toString' as never} />).textContent).toBe('?')
  expect(draw(<FontAwesomeIcon>{5}</FontAwesomeIcon>).textContent).toBe('5')
})

test('a button ignores presses until the work of the previous press has ended', async () => {
  // Each accepted press stores the resolver of its own promise here, so calling it ends that
  // press's work.
  let finish = () => {}
  const onPress = vi.fn(() => new Promise<void>(resolve => (finish = resolve)))
  const body = draw(<IconButton image={<View />} text="SEND" onPress={onPress} />)
  const button = body.querySelector('button')!
  // The timeout fires after the pending promise callbacks, which gives the button time to update.
  const settle = () => new Promise(resolve => setTimeout(resolve))
  const press = () => {
    button.click()
    return settle()
  }
  const getState = () => [
    button.getAttribute('aria-busy'),
    (button.firstElementChild as HTMLElement).style.opacity,
  ]

  await press()
  // This press arrives while the first promise is pending, so the count stays at 1.
  await press()
  expect(onPress).toHaveBeenCalledTimes(1)
  expect(getState()).toEqual(['true', '0.25'])
  finish()
  await settle()
  expect(getState()).toEqual(['false', '1'])
  await press()
  expect(onPress).toHaveBeenCalledTimes(2)
})

test('a main element replaces all texts of a button', () => {
  const body = draw(<Button text="A" subText="B" notificationBadge mainElement={<Text>C</Text>} />)
  expect(body.textContent).toBe('C')
})

test('a header bar without buttons keeps its title between two blank slots', () => {
  const [left, title, right] = draw(<NavHeader left={false} title="LOGIN" />).firstElementChild!
    .children
  expect(title?.textContent).toBe('LOGIN')
  for (const slot of [left, right])
    expect(getBox(slot!.firstElementChild)).toEqual(['50px', '50px'])
})

test('the header bar and its texts are larger on a tablet', async () => {
  const { documentElement } = document
  vi.spyOn(documentElement, 'clientWidth', 'get').mockReturnValue(820)
  vi.spyOn(documentElement, 'clientHeight', 'get').mockReturnValue(1180)
  // The modules imported at the top have already been evaluated with the earlier window size.
  // Clearing the registry makes the imports below evaluate again with the mocked 820 by 1180.
  vi.resetModules()
  const [tablet, { backButton }] = await Promise.all([
    import('./NavHeader'),
    import('./headerButtons'),
  ])
  const bar = draw(<tablet.NavHeader left={backButton(() => {})} title="SIGN LOG" />)
  const texts = [...bar.querySelectorAll('[dir=auto]')].map(text => [
    text.textContent,
    getComputedStyle(text).fontSize,
  ])
  expect(texts).toEqual([
    ['BACK', '15px'],
    ['SIGN LOG', '30px'],
  ])
  expect(getBox(bar.querySelector('img')!.parentElement)).toEqual(['42px', '42px'])
})

// The angle 0 stays 0, so the whole ring is colored without reverseColor. The angle 1 is raised to
// the shortest arc, as Math.max(1, 10) is 10.
test.each([
  [90, false, { from: 90, to: 360 }],
  [90, true, { from: 0, to: 90 }],
  [0, false, { from: 0, to: 360 }],
  [360, false, { from: 360, to: 360 }],
  [1, true, { from: 0, to: 10 }],
])('a meter at %d degrees with reverseColor %s colors %o', (value, reverseColor, expected) => {
  expect(getMeterArc(value, reverseColor, 10)).toEqual(expected)
})
