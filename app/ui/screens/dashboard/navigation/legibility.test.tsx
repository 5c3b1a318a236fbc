// @vitest-environment happy-dom
import { UPDATE_HOS } from 'app/actions/violations/types'
import { HOS } from 'app/models/ModelRegistry'
import { createAppStore, type Store } from 'app/store'
import type { Services } from 'app/types'
import { MovingContext } from 'app/ui/components/Touchables'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { drawScreen, see } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { HosColumn } from './HosColumn'
import { RestCounters } from './RestCounters'

/**
 * Red, green and blue, each from 0 to 255. Transparency is never kept here, because paint has
 * already blended it with what lies below.
 */
type Color = readonly number[]
const white: Color = [255, 255, 255]
const black: Color = [0, 0, 0]

/**
 * Sets the motion through the context directly, so a test doesn't have to simulate a moving truck.
 */
function draw(store: Pick<Store, 'getState'>, isMoving: boolean) {
  const exits = { onShowMenu: vi.fn(), onLog: vi.fn(), onDevice: vi.fn(), onMessaging: vi.fn() }
  return drawScreen(
    store,
    <MovingContext value={isMoving}>
      <RestCounters onDutyStatus={vi.fn()} />
      <HosColumn hasMessaging {...exits} />
    </MovingContext>,
  )
}

test.each([false, true])('texts have enough contrast on any map, in motion: %s', async isMoving => {
  const phone = await startPhoneWithDriver()
  await draw(phone.store, isMoving)
  await see('TIME OFF DUTY')
  // White and black stand for the extremes of what the map may show behind a text. Each text is
  // compared with its own background on both, and 4.5 is the usual minimum contrast for normal
  // text.
  const pale = listTexts().filter(text =>
    [white, black].some(map => getContrast(paint(text, map, true), paint(text, map)) < 4.5),
  )
  // Comparing the texts rather than a count makes a failure name the ones that are hard to read.
  expect(pale.map(text => text.textContent)).toEqual([])
  const hours = findText('11:00')
  // The same color on both maps proves that the background of the hours is opaque.
  expect(paint(hours, white)).toEqual(paint(hours, black))
})

// The time left is in seconds: 600 is shown as 0:10, and a negative value such as -60 as 0:00.
test.each([
  ['violation', -60, '0:00', [231, 76, 60]],
  ['warning', 600, '0:10', [241, 196, 15]],
] as const)(
  'hours with a %s stand out and are readable from a distance',
  async (level, left, text, color) => {
    // Don't start a whole phone, because it would replace these hours with the driver's own.
    const store = createAppStore({} as Services)
    const now = Temporal.Now.instant()
    const hos = new HOS({
      updatedAt: now,
      hosRulesMode: 'FMCSA',
      vehicleType: 'property',
      dutyCycleType: '70/8',
      dutyStatus: 3,
      useType: 0,
      dutyStatusChangedAt: now,
      shiftTimeRemaining: left,
      shiftTimeWarningLevel: level,
    })
    // The other violations are passed on unchanged. The hours have to come last, or the spread
    // would overwrite them.
    store.dispatch({ type: UPDATE_HOS, ...store.getState().violations, hos })
    await draw(store, true)
    const hours = findText(text)
    expect(paint(hours, white)).toEqual(color)
    expect(getFontSize(hours)).toBeGreaterThanOrEqual(20)
    expect(getFontSize(findText('DRIVING'))).toBeGreaterThanOrEqual(12)
  },
)

/** Returns the elements that contain text, except for icons. */
const listTexts = () =>
  [...document.querySelectorAll<HTMLElement>('[dir=auto]')].filter(
    ({ textContent }) => textContent && /^[\w\s:+-]+$/.test(textContent),
  )
/**
 * The whole text has to match. If there is none, the assertion hides the undefined, and the test
 * fails when the element is used.
 */
const findText = (text: string) => listTexts().find(({ textContent }) => textContent === text)!

const getFontSize = (element: HTMLElement) => Number.parseFloat(getComputedStyle(element).fontSize)

/** Returns the color of an element's background, or of its letters, on a map of the given color. */
function paint(element: HTMLElement, map: Color, isLetter = false): Color {
  // Ordered from the root of the document down to the element, so that the layers are painted from
  // the bottom up.
  const chain: HTMLElement[] = []
  for (let next: HTMLElement | null = element; next; next = next.parentElement) chain.unshift(next)
  // An element's opacity applies to its background and all its contents together. So the contents
  // are painted first, and the result is then blended with what was below the element.
  const lay = ([first, ...others]: HTMLElement[], below: Color): Color => {
    if (!first) return isLetter ? mix(getComputedStyle(element).color, below) : below
    const { backgroundColor, opacity } = getComputedStyle(first)
    const above = lay(others, mix(backgroundColor, below))
    return blend(above, below, Number(opacity || 1))
  }
  return lay(chain, map)
}

function mix(css: string, below: Color) {
  // Three numbers, as in rgb(), mean an opaque color. With no numbers at all, as in 'transparent',
  // the alpha is 0 and the color below stays as it is.
  const [red, green, blue, alpha = 1] = (css.match(/[\d.]+/g) ?? [0, 0, 0, 0]).map(Number)
  return blend([red, green, blue], below, alpha)
}

/**
 * For example, black with a share of 0.5 on white gives 127.5, rounded to 128.
 */
const blend = (above: Color, below: Color, share: number) =>
  above.map((value, index) => Math.round(value * share + below[index] * (1 - share)))

/**
 * Sorting makes the order of the colors irrelevant. Black and white give 1.05 / 0.05 = 21, the
 * highest possible ratio, and equal colors give 1.
 */
function getContrast(a: Color, b: Color) {
  const [light, dark] = [getLuminance(a), getLuminance(b)].sort((x, y) => y - x)
  return (light + 0.05) / (dark + 0.05)
}

/**
 * Converts each sRGB channel to linear light before weighting it. The weights add up to 1, so
 * white gives 1 and black 0.
 */
function getLuminance(color: Color) {
  const [red, green, blue] = color.map(value => {
    const share = value / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}
