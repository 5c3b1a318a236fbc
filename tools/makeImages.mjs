// Draws assets/images from vectors and writes the registry of the pictures.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { Resvg } from '@resvg/resvg-js'
import { appIcon, artwork } from './images/artwork.mjs'
import { icons } from './images/icons.mjs'
import { maneuvers } from './images/maneuvers.mjs'
import { mapSigns } from './images/map.mjs'
import { encodePng } from './images/png.mjs'

const target = 'assets/images'
const font = {
  loadSystemFonts: false,
  fontFiles: ['node_modules/@expo-google-fonts/jost/600SemiBold/Jost_600SemiBold.ttf'],
}

const pictures = { ...icons, ...artwork, ...maneuvers, ...mapSigns }

rmSync(target, { recursive: true, force: true })
mkdirSync(target, { recursive: true })
for (const [name, { svg, width }] of Object.entries(pictures)) {
  // One picture at three times its size is sharp on every phone.
  const picture = new Resvg(svg, { font, fitTo: { mode: 'width', value: width * 3 } })
  writeFileSync(`${target}/${name}@3x.png`, encodePng(picture.render()))
}

const icon = new Resvg(appIcon, { fitTo: { mode: 'width', value: 1024 } })
writeFileSync(`${target}/icon.png`, encodePng(icon.render()))

// The browser shows these before the app has loaded.
mkdirSync('public', { recursive: true })
writeFileSync('public/icon.svg', pictures.HomeLogo.svg)
writeFileSync('public/launch.svg', toStandalone(pictures.LaunchLogo))
// Printed reports include this logo as text.
writeFileSync(`${target}/logo.ts`, writeLogo(pictures.HomeLogo.svg))

const names = Object.keys(pictures).sort()
const imports = names.map(name => `import ${name} from './${name}.png'`)
writeRegistry('index.ts', imports, name => name)
// Browsers draw the vectors themselves. They are sharp at every size, and need no requests.
writeRegistry('index.web.ts', [], name => {
  const { width, height } = pictures[name]
  return JSON.stringify({ uri: toDataUrl(pictures[name]), width, height })
})

function writeLogo(svg) {
  const text = svg.replace(/\s+/g, ' ').replaceAll('> <', '><')
  return `// Made by tools/makeImages.mjs.\nexport const logo =\n  '${text}'\n`
}

function toDataUrl(picture) {
  const text = toStandalone(picture)
    .replace(/\s+/g, ' ')
    .replaceAll('> <', '><')
    .replaceAll('"', "'")
    .replaceAll('#', '%23')
  return `data:image/svg+xml,${text}`
}

/** Returns a picture that needs nothing else. It can't use the page's fonts, so text is drawn. */
function toStandalone({ svg, width, height }) {
  const sized = svg.replace('<svg', `<svg width="${width}" height="${height}"`)
  return svg.includes('<text') ? new Resvg(sized, { font }).toString() : sized
}

function writeRegistry(file, imports, getSource) {
  const entries = names.map(name => `  ${name}: ${getSource(name)},`)
  const lines = [
    '// Made by tools/makeImages.mjs.',
    ...imports,
    'export const Images = {',
    ...entries,
    '}',
    '',
  ]
  writeFileSync(`${target}/${file}`, lines.join('\n'))
}
