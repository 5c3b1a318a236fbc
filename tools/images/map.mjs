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

/** A dot beside the name of a town. */
const dot = (fill, edge) => ({
  width: 10,
  height: 10,
  svg: svg(
    10,
    10,
    `<circle cx="5" cy="5" r="3.500" fill="${fill}" stroke="${edge}" stroke-width="2"/>`,
  ),
})

/** The background of a text, which is stretched to the text's size. */
const plate = (fill, edge) => ({
  width: 36,
  height: 24,
  svg: svg(
    36,
    24,
    `<rect x="1" y="1" width="34" height="22" rx="5" fill="${fill}" stroke="${edge}" stroke-width="2"/>`,
  ),
})

/** A road sign like those beside the roads, with room for three digits. */
const shield = (path, fill, edge, inside = '') => ({
  width: 32,
  height: 28,
  svg: svg(
    32,
    28,
    `<clipPath id="shield"><path d="${path}"/></clipPath>
    <path d="${path}" fill="${fill}"/><g clip-path="url(#shield)">${inside}</g>
    <path d="${path}" fill="none" stroke="${edge}" stroke-width="1.500" stroke-linejoin="round"/>`,
  ),
})
const interstate =
  'M6 2C9 3.500 13 3.500 16 2 19 3.500 23 3.500 26 2 32 11 31.500 21 16 26.500.500 21 0 11 6 2Z'
const usHighway =
  'M7 2C10 4 13 4 16 2 19 4 22 4 25 2L29.500 6.500C27.500 11 31 14 30.500 18 30 24 22 23 16 26.500 10 23 2 24 1.500 18 1 14 4.500 11 2.500 6.500Z'

/** Pictures on the map. They are the same by day and night, unless their name says otherwise. */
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
  MapInterstate: shield(interstate, blue, white, '<path d="M0 0H32V8H0Z" fill="#C4303B"/>'),
  MapUsHighwayDay: shield(usHighway, white, '#4B5467'),
  MapUsHighwayNight: shield(usHighway, '#262C3A', '#98A3B8'),
  MapPlateBlue: plate(blue, white),
  MapPlateDay: plate(white, '#4B5467'),
  MapPlateNight: plate('#262C3A', '#98A3B8'),
}
