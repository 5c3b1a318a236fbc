import { readFileSync } from 'node:fs'

export const white = '#F9F9F9'
export const gold = '#FED014'
export const ink = '#1D2029'
export const night = '#0F1116'
export const green = '#34D27B'
export const red = '#E74C3C'
export const blue = '#007AFF'
export const orange = '#F39C12'

export const svg = (width, height, content) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${content}</svg>`

/** Returns the outline of a Material Design icon, drawn on a 24 by 24 grid. */
export function outline(name) {
  return readFileSync(`node_modules/@mdi/svg/svg/${name}.svg`, 'utf8').match(/ d="([^"]+)"/)[1]
}

/** Draws an icon with its center at x, y. `size` is the size of its 24 by 24 grid. */
export function icon(name, { x, y, size, color }) {
  const place = `translate(${x - size / 2} ${y - size / 2}) scale(${size / 24})`
  return `<path transform="${place}" d="${outline(name)}" fill="${color}"/>`
}
