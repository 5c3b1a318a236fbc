import type { ScreenDimensions } from 'app/ui/hooks/dimensions'
import { markerRoom } from 'app/ui/log/LimitDial'
import { navBarHeight, scaleFactor } from 'app/ui/theme'

/** The share of a wide window that the dials take. */
export const DIAL_AREA_SHARE = 0.62

/** Between two small dials. */
export const dialGap = 8 * scaleFactor

/** The cup never marks the right half of the ring, so the small dials may come closer there. */
export const spareRoom = markerRoom / 2

// What is smaller has no room for its texts.
const leastLarge = 152 * scaleFactor
const leastSmall = 64 * scaleFactor
/** From there on it can stand alone. */
const leastAlone = 170 * scaleFactor

const gap = 10 * scaleFactor
const dutyStatusHeight = 130 * scaleFactor
const vehicleStateHeight = 54 * scaleFactor
const buttonsHeight = 63 * scaleFactor

/**
 * The small dials stand below the large one or, where that would get too small, beside it. The
 * alerts should be seen without scrolling.
 */
export function arrangeDials(dimensions: ScreenDimensions, alertCount: number) {
  const { width, isLandscape } = dimensions
  const height = dimensions.height - navBarHeight
  if (isLandscape) return fitBeside(width * DIAL_AREA_SHARE - gap, height)

  const small = (width - 52 * scaleFactor) / 4
  const others = (5 / 3) * markerRoom + vehicleStateHeight + small + 3 * gap
  const alerts = alertCount * (getAlertHeight(width) + gap)
  const room = height - dutyStatusHeight - others - alerts
  if (room < leastAlone) return fitBeside(width - 2 * gap, height - dutyStatusHeight)
  const large = Math.min(width * 0.74, height * 0.38, room - buttonsHeight)
  return { isBeside: false, small, large: Math.max(leastAlone, large) }
}

function fitBeside(width: number, height: number) {
  const room = width - 2 * markerRoom + spareRoom - dialGap
  const large = Math.min(height - (4 / 3) * markerRoom, room * 0.6, room - 2 * leastSmall)
  const small = Math.min((room - large) / 2, (height - vehicleStateHeight - gap - dialGap) / 2)
  return {
    isBeside: true,
    large: Math.max(leastLarge, large),
    small: Math.max(leastSmall, Math.min(small, 100 * scaleFactor)),
  }
}

/** The longest texts need four lines on a small phone and two on a tablet. */
function getAlertHeight(width: number) {
  const lines = Math.ceil(900 / (width / scaleFactor - 80))
  return (20 + 19 * lines) * scaleFactor
}
