import type { ScreenDimensions } from 'app/ui/hooks/dimensions'
import { navBarHeight, scaleFactor } from 'app/ui/theme'

/** The share of a wide window that the dials take. */
export const DIAL_AREA_SHARE = 0.62

/** Room around the large dial for the cup that marks the break. */
export const markerRoom = 24 * scaleFactor

/** The dials are as large as lets the duty status stand on the first page. */
export function getDialSizes({ width, height, isLandscape }: ScreenDimensions) {
  const room = height - navBarHeight
  if (isLandscape) {
    const areaWidth = width * DIAL_AREA_SHARE
    const large = Math.min(room - 104 * scaleFactor, areaWidth * 0.56)
    const small = (areaWidth - large - 2 * markerRoom - 40 * scaleFactor) / 2
    return { large, small: Math.min(small, 100 * scaleFactor) }
  }
  const small = (width - 52 * scaleFactor) / 4
  const large = Math.max(room - small - 362 * scaleFactor, room * 0.34)
  return { large: Math.min(large, width * 0.74), small }
}
