import { deflateSync } from 'node:zlib'

/** Encodes premultiplied RGBA pixels as a PNG with a palette, which is small for flat pictures. */
export function encodePng({ pixels, width, height }) {
  const { palette, indexes } = reduceColors(pixels)
  const bits = palette.length <= 16 ? 4 : 8
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([bits, 3], 8)
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from(palette.flatMap(color => color.slice(0, 3)))),
    chunk('tRNS', Buffer.from(palette.map(([, , , a]) => a))),
    chunk('IDAT', deflateSync(packRows(indexes, width, height, bits), { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/** Keeps the most common colors and replaces every other one with the nearest of them. */
function reduceColors(pixels) {
  const colors = []
  const counts = new Map()
  for (let i = 0; i < pixels.length; i += 4) {
    // 16 levels of transparency are enough for a smooth edge.
    const alpha = Math.round(pixels[i + 3] / 17) * 17
    const [r, g, b] = pixels.subarray(i, i + 3).map(value => (value * 255) / pixels[i + 3])
    const color = alpha === 0 ? 0 : r * 2 ** 24 + g * 2 ** 16 + b * 2 ** 8 + alpha
    colors.push(color)
    counts.set(color, (counts.get(color) ?? 0) + 1)
  }
  const kept = [...counts].sort((a, b) => b[1] - a[1]).slice(0, 256)
  const palette = kept.map(([color]) => toRgba(color))
  const indexOf = new Map(kept.map(([color], index) => [color, index]))
  for (const color of counts.keys())
    if (!indexOf.has(color)) indexOf.set(color, findNearest(palette, toRgba(color)))
  return { palette, indexes: colors.map(color => indexOf.get(color)) }
}

const toRgba = color => [24, 16, 8, 0].map(shift => Math.floor(color / 2 ** shift) % 256)

function findNearest(palette, color) {
  const distances = palette.map(entry =>
    entry.reduce((sum, value, i) => sum + (value - color[i]) ** 2, 0),
  )
  return distances.indexOf(Math.min(...distances))
}

function packRows(indexes, width, height, bits) {
  const stride = 1 + Math.ceil((width * bits) / 8)
  const rows = Buffer.alloc(stride * height)
  indexes.forEach((index, i) => {
    const x = i % width
    const row = Math.floor(i / width) * stride + 1
    if (bits === 8) rows[row + x] = index
    else rows[row + (x >> 1)] |= x % 2 ? index : index << 4
  })
  return rows
}

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const check = Buffer.alloc(4)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

function crc32(data) {
  let crc = ~0
  for (const byte of data) {
    crc ^= byte
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0)
  }
  return ~crc >>> 0
}
