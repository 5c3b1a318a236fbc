import { svg } from './svg.mjs'

// Grey lines show on the dark screen as well as on the white paper of the printed log.
const grey = '#808795'

/** The grid of a log day: four rows, a column per hour, marks at the quarters of each hour. */
function ruler(hours, column, row) {
  const width = hours * column
  const height = 4 * row
  const tops = [0, 1, 2, 3].map(i => i * row)
  const quarter = Math.round(row * 0.3)
  const half = Math.round(row * 0.5)
  const drawing =
    tops.map(top => ticks(0, top, width, quarter, column / 4, 0.6)).join('') +
    tops.map(top => ticks(column / 2, top, width, half, column, 0.6)).join('') +
    ticks(column, 0, width, height, column, 1) +
    `<path d="M0 ${row}h${width}M0 ${2 * row}h${width}M0 ${3 * row}h${width}M1 1H${width - 1}V${height - 1}H1Z" fill="none" stroke="${grey}" stroke-width="2"/>`
  return {
    width: width / 3,
    height: height / 3,
    svg: svg(width, height, drawing).replace('<svg', '<svg preserveAspectRatio="none"'),
  }
}

/** Equal vertical lines, drawn as the dashes of one thick horizontal line. */
function ticks(left, top, right, length, distance, opacity) {
  return `<path d="M${left - 1} ${top + length / 2}H${right - 2}" stroke="${grey}" stroke-width="${length}" stroke-dasharray="2 ${distance - 2}" opacity="${opacity}"/>`
}

export const rulers = Object.fromEntries(
  [23, 24, 25, 26].flatMap(hours => [
    [`Ruler${hours}h`, ruler(hours, 40, 45)],
    [`RulerLarge${hours}h`, ruler(hours, 80, 72)],
  ]),
)
