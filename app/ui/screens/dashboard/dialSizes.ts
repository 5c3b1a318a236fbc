import type { ScreenDimensions } from 'app/ui/hooks/dimensions'
import { markerRoom } from 'app/ui/log/LimitDial'
import { navBarHeight, scaleFactor } from 'app/ui/theme'

/** The share of the window's width that the dials take up in landscape. */
export const DIAL_AREA_SHARE = 0.62

/** The space between two small dials. */
export const dialGap = 8 * scaleFactor

/**
 * The break marker is never in the right half of the ring, so the small dials can be this much
 * closer there.
 */
export const spareRoom = markerRoom / 2

// Smaller dials have no room for their texts.
const leastLarge = 152 * scaleFactor
const leastSmall = 64 * scaleFactor
/** The smallest diameter at which the large dial gets its own row. */
const leastAlone = 170 * scaleFactor

const gap = 10 * scaleFactor
const dutyStatusHeight = 130 * scaleFactor
const vehicleStateHeight = 54 * scaleFactor
const buttonsHeight = 63 * scaleFactor

/**
 * Places the small dials below the large one or, if that would get too small, beside it. The driver
 * should see the alerts without scrolling.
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

/**
 * Estimates an alert's height. The longest texts take four lines on a phone and two on a tablet.
 */
function getAlertHeight(width: number) {
  const lines = Math.ceil(900 / (width / scaleFactor - 80))
  return (20 + 19 * lines) * scaleFactor
}
