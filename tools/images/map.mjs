import { gold, icon, ink, svg, white } from './svg.mjs'

const blue = '#1458D6'

const arrow = 'M24 5 40 40 24 32.500 8 40Z'
const drop = 'M18 43C14 35 4 28 4 17.500a14 14 0 0 1 28 0C32 28 22 35 18 43Z'

const outline = (path, color, width) =>
  `<path d="${path}" fill="${color}" stroke="${color}" stroke-width="${width}" stroke-linejoin="round"/>`

const pin = inside =>
  svg(
    36,
    46,
    `${outline(drop, white, 4)}${outline(drop, ink, 1)}
    <path d="${drop}" fill="${gold}" transform="translate(18 18) scale(.86) translate(-18 -18)"/>${inside}`,
  )

/** Beside the name of a town. */
const dot = (fill, edge) => ({
  width: 10,
  height: 10,
  svg: svg(
    10,
    10,
    `<circle cx="5" cy="5" r="3.500" fill="${fill}" stroke="${edge}" stroke-width="2"/>`,
  ),
})

/** What a text stands on; it is stretched to the text's size. */
const plate = (fill, edge) => ({
  width: 36,
  height: 24,
  svg: svg(
    36,
    24,
    `<rect x="1" y="1" width="34" height="22" rx="5" fill="${fill}" stroke="${edge}" stroke-width="2"/>`,
  ),
})

/** What is drawn on the map, the same by day and by night if it has no time in its name. */
export const mapSigns = {
  MapTruck: {
    width: 48,
    height: 48,
    svg: svg(
      48,
      48,
      `${outline(arrow, white, 9)}${outline(arrow, ink, 5)}${outline(arrow, gold, 0)}`,
    ),
  },
  MapPin: { width: 36, height: 46, svg: pin('') },
  MapGoal: {
    width: 36,
    height: 46,
    svg: pin(icon('flag-checkered', { x: 18.5, y: 17.5, size: 20, color: ink })),
  },
  MapTownDay: dot(white, ink),
  MapTownNight: dot(ink, '#E6EAF2'),
  MapPlateBlue: plate(blue, white),
  MapPlateDay: plate(white, '#4B5467'),
  MapPlateNight: plate('#262C3A', '#98A3B8'),
}
