import type { ScreenDimensions } from 'app/ui/hooks/dimensions'
import { navBarHeight, scaleFactor } from 'app/ui/theme'

/** The share of a wide window that the dials take. */
export const DIAL_AREA_SHARE = 0.62

/** Room around the large dial for the cup that marks the break. */
export const markerRoom = 24 * scaleFactor

/** The dials leave room for the alerts and the duty status, which should be seen without scrolling. */
export function getDialSizes({ width, height, isLandscape }: ScreenDimensions, alertCount: number) {
  const room = height - navBarHeight
  if (isLandscape) {
    const areaWidth = width * DIAL_AREA_SHARE
    const large = Math.min(room - 104 * scaleFactor, areaWidth * 0.56)
    const small = (areaWidth - large - 2 * markerRoom - 40 * scaleFactor) / 2
    return { large, small: Math.min(small, 100 * scaleFactor) }
  }
  const small = (width - 52 * scaleFactor) / 4
  const others = small + (292 + 66 * alertCount) * scaleFactor
  const large = Math.min(width * 0.74, room * 0.38, room - others)
  return { large: Math.max(large, 170 * scaleFactor), small }
}
