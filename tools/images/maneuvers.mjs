import { gold, icon, ink, svg, white } from './svg.mjs'

const size = 56
const stroke = 7

/** The angles of turns to the right, by maneuver. The mirrored keys are turns to the left. */
const turns = { 1: 0, 5: 45, 6: 90, 7: 135, 2: 180 }
const mirrored = { 10: 5, 11: 6, 12: 7, 3: 2, 9: 4, 14: 13, 16: 15, 18: 17 }
const exits = { 19: 135, 20: 90, 21: 45, 22: 0, 23: -45, 24: -90, 25: -135, 26: -180 }

const drawings = {
  0: icon('arrow-decision', { x: 28, y: 28, size: 48, color: white }),
  4: fork([-30], 30),
  8: fork([-40, 40], 0),
  13: road('M20 54V4') + arrow('M42 54V44Q42 36 33 30T24 16', [24, 16], 0),
  15: road('M20 54V4') + arrow('M20 54V38Q20 29 30 23L35 20', [35, 20], 59),
  17: road('M16 54V4') + arrow('M38 54V16', [38, 16], 0),
  43: icon('ray-start-arrow', { x: 28, y: 28, size: 50, color: white }),
  // This also marks the destination on the map, so it has to be readable on any background.
  44: `<path d="M28 2a19 19 0 0 0-19 19c0 12 12 20 19 33c7-13 19-21 19-33a19 19 0 0 0-19-19" fill="${gold}" stroke="${ink}" stroke-width="2"/>${icon('flag-checkered', { x: 29, y: 21, size: 25, color: ink })}`,
  45: icon('ferry', { x: 28, y: 28, size: 52, color: white }),
  46: icon('bus-stop', { x: 28, y: 28, size: 52, color: white }),
  47: icon('navigation-variant', { x: 28, y: 28, size: 52, color: white }),
  48: icon('transit-transfer', { x: 28, y: 28, size: 52, color: white }),
}
for (const [key, angle] of Object.entries(turns)) drawings[key] = turn(angle)
for (const [key, angle] of Object.entries(exits)) {
  drawings[key] = roundabout(angle)
  drawings[Number(key) + 8] = mirror(drawings[key])
}
for (const [key, source] of Object.entries(mirrored)) drawings[key] = mirror(drawings[source])

export const maneuvers = Object.fromEntries(
  [
    ...Object.entries(drawings).map(([key, drawing]) => [`ManeuverIcon${key}`, drawing]),
    ['ManeuverIconWarning', icon('alert', { x: 28, y: 28, size: 54, color: '#F1C40F' })],
  ].map(([name, drawing]) => [name, { width: size, height: size, svg: svg(size, size, drawing) }]),
)

function turn(angle) {
  if (angle === 0) return arrow('M28 54V16', [28, 16], 0)
  if (angle === 180) return arrow('M16 54V22a11 11 0 0 1 22 0V36', [38, 36], 180)
  const corner = [angle > 90 ? 20 : 18, angle < 90 ? 30 : angle === 90 ? 24 : 16]
  const end = along(corner, angle, angle < 90 ? 16 : 20)
  const start = along(corner, angle, 7)
  return arrow(`M${corner[0]} 54V${corner[1] + 8}Q${corner} ${start}L${end}`, end, angle)
}

function fork(others, angle) {
  const branch = turned => {
    const end = along([28, 34], turned, 16)
    return [`M28 54V38Q28 34 ${along([28, 34], turned, 4)}L${end}`, end]
  }
  const faint = others.map(other => road(`${branch(other)[0]}L${along([28, 34], other, 26)}`))
  const [path, end] = branch(angle)
  return faint.join('') + arrow(path, end, angle)
}

function roundabout(exit) {
  const center = [28, 27]
  const radius = 10.5
  const ring = `<circle cx="28" cy="27" r="${radius}" fill="none" stroke="${white}" stroke-width="${stroke - 1}" opacity="0.35"/>`
  // Traffic enters from below and goes around counterclockwise.
  const enter = exit === -180 ? 130 : 180
  const leave = exit === -180 ? -130 : exit
  const from = along(center, enter, radius)
  const to = along(center, leave, radius)
  const large = enter - leave > 180 ? 1 : 0
  const direction = exit === -180 ? 180 : exit
  const end = along(to, direction, exit === -180 ? 9 : 4)
  return (
    ring +
    arrow(
      `M${from[0]} 56L${from}A${radius} ${radius} 0 ${large} 0 ${to}L${end}`,
      end,
      direction,
      0.8,
    )
  )
}

function arrow(path, [x, y], angle, scale = 1) {
  const head = `<path transform="translate(${x} ${y}) rotate(${angle}) scale(${scale})" d="M-11 1L0-13L11 1Z" fill="${white}" stroke="${white}" stroke-width="2" stroke-linejoin="round"/>`
  return `<path d="${path}" fill="none" stroke="${white}" stroke-width="${stroke * scale}" stroke-linejoin="round"/>${head}`
}

function road(path) {
  return `<path d="${path}" fill="none" stroke="${white}" stroke-width="${stroke}" opacity="0.35"/>`
}

function mirror(drawing) {
  return `<g transform="translate(${size} 0) scale(-1 1)">${drawing}</g>`
}

/** Returns the point at a distance from another one. 0 degrees is up, 90 is to the right. */
function along([x, y], angle, distance) {
  const radians = (angle * Math.PI) / 180
  const round = value => Math.round(value * 100) / 100
  return [round(x + Math.sin(radians) * distance), round(y - Math.cos(radians) * distance)]
}
