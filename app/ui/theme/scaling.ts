/*
 * Turns the size of the window into a scale factor, and the factor into font sizes, spacing and a
 * rounding function. createScaling does this for any window, and the module calls it once for the
 * window at import, so the exported values stay fixed from then on. The factor selects a column of
 * the two tables, while scaleValue multiplies by the factor itself. The tables have to stand above
 * the code that runs at import, because a const can't be read before its line has run.
 */
import { Dimensions } from 'react-native'

/**
 * One size for each column: factor 1, up to 1.25, up to 1.5, and above that. pickColumn depends on
 * this order.
 */
type Brackets = readonly [number, number, number, number]

/**
 * The sizes are written out instead of calculated, so they needn't follow the factor exactly. For
 * example, normalText is 25 in the last column, though 14 * 2 is 28.
 */
const scaledFontSizes = {
  normalText: [14, 17, 21, 25],
  smallText: [12, 15, 18, 21],
  smallerText: [11, 14, 16, 19],
  smallerText10: [10, 13, 15, 18],
  smallerText9: [9, 11, 13, 16],
  smallerText8: [8, 10, 11, 14],
  largeText: [16, 20, 24, 28],
  largerText: [18, 23, 27, 32],
  hugeText: [24, 30, 36, 42],
  headerTitleText: [20, 25, 30, 35],
  headerTitleSubText: [14, 18, 21, 25],
  headerNavButtonText: [10, 13, 15, 18],
} as const

const scaledSizes = {
  size1: [1, 1, 2, 2],
  size2: [2, 3, 3, 4],
  size3: [3, 4, 5, 6],
  size4: [4, 5, 6, 7],
  size5: [5, 6, 8, 9],
  size10: [10, 12, 16, 18],
  size12: [12, 15, 18, 21],
  size14: [14, 17, 21, 25],
  size15: [15, 18, 24, 27],
  size20: [20, 24, 32, 36],
} as const

/** Returns the sizes that grow with the screen, for a window of this size. */
export function createScaling(width: number, height: number) {
  // Never less than 1, because halfSteps has that lower limit, so small windows don't shrink
  // anything.
  const scaleFactor = getScaleFactor(width, height)
  return {
    scaleFactor,
    fontSizes: pickColumn(scaledFontSizes, scaleFactor),
    commonSizes: pickColumn(scaledSizes, scaleFactor),
    // At factor 1 a size comes back as it is, even with a fraction. Otherwise it is rounded to a
    // whole number, with halves going up: 10 at 1.25 is 12.5 and gives 13.
    scaleValue: (size: number) => (scaleFactor <= 1 ? size : Math.floor(size * scaleFactor + 0.5)),
  }
}

const startWindow = Dimensions.get('window')
/**
 * The factor comes from the window, but screenSmallerDim from the whole screen, which can be
 * larger than the window.
 */
const startScreen = Dimensions.get('screen')

/** Set when the app starts. Rotating the phone changes neither the factor nor the sizes. */
export const Scaling = {
  ...createScaling(startWindow.width, startWindow.height),
  screenSmallerDim: Math.min(startScreen.width, startScreen.height),
}

/**
 * These are copies of the fields of Scaling under their own names. fontSizes is left out, because
 * the export of that name below has the fixed sizes.
 */
export const { scaleFactor, scaleValue, commonSizes, screenSmallerDim } = Scaling

/** Font sizes that never grow. `Scaling.fontSizes` contains those that grow with the screen. */
export const fontSizes = pickColumn(scaledFontSizes, 1)

/**
 * Needs no rounding, because the factor is a multiple of 0.25 and the height therefore a multiple
 * of 16, such as 80 at 1.25.
 */
export const navBarHeight = 64 * scaleFactor

/**
 * Compares the shorter side with 360 and the longer one with 512, whichever way the window is
 * turned. The smaller ratio decides, so a long but narrow window doesn't get large sizes. For 800
 * by 1280, the steps are 2 and 2.5, and the factor is 1 + 0.5 * (2 - 1) = 1.5.
 */
function getScaleFactor(width: number, height: number) {
  const short = halfSteps(Math.min(width, height) / 360)
  const long = halfSteps(Math.max(width, height) / 512)
  return 1 + 0.5 * (Math.min(short, long) - 1)
}

/**
 * Rounds down to a multiple of 0.5, but not below 1. The 0.01 lets a ratio that is just short of a
 * step still reach it: 766 / 512 * 2 is 2.992, which becomes 3.002 and gives 1.5.
 */
function halfSteps(ratio: number) {
  return Math.max(1, Math.floor(ratio * 2 + 0.01) / 2)
}

/**
 * Keeps the names of the table and replaces each row by one of its sizes. Factors above 1.5, such
 * as 1.75 and 2, share the last column. The cast is needed because Object.fromEntries loses the
 * names' type.
 */
function pickColumn<K extends string>(table: Record<K, Brackets>, factor: number) {
  const column = factor <= 1 ? 0 : factor <= 1.25 ? 1 : factor <= 1.5 ? 2 : 3
  const entries = Object.entries<Brackets>(table).map(([name, sizes]) => [name, sizes[column]])
  return Object.fromEntries(entries) as Record<K, number>
}
