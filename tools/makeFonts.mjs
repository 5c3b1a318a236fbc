// Makes assets/fonts from the font packages, as TrueType for phones and woff2 for browsers. Text
// fonts only keep the scripts that drivers write in, icon fonts are complete. Also writes the
// icons' names.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import subsetFont from 'subset-font'

const target = 'assets/fonts'

/**
 * Pairs of the first and last code point, both included.
 */
const latin = [
  [0x20, 0x17f],
  [0x2010, 0x203a], // punctuation
]

const allScripts = [
  ...latin,
  [0x180, 0x24f],
  [0x2c6, 0x2dd],
  [0x370, 0x3ff], // Greek
  [0x400, 0x45f], // Cyrillic
  [0x490, 0x491],
  [0x1ea0, 0x1ef9], // Vietnamese
  [0x20a0, 0x20bf], // currencies
  [0x2122, 0x2122],
  [0x2190, 0x2193],
  [0x2212, 0x2212],
  [0x2260, 0x2265],
]

/** Fonts that show people's names need every alphabet. Fonts for prompts and codes don't. */
const textFaces = {
  'OpenSans-Regular': ['open-sans/400Regular/OpenSans_400Regular.ttf', allScripts],
  'OpenSans-Light': ['open-sans/300Light/OpenSans_300Light.ttf', latin],
  'OpenSans-Italic': ['open-sans/400Regular_Italic/OpenSans_400Regular_Italic.ttf', latin],
  'OpenSans-SemiBold': ['open-sans/600SemiBold/OpenSans_600SemiBold.ttf', allScripts],
  'OpenSans-Bold': ['open-sans/700Bold/OpenSans_700Bold.ttf', allScripts],
  'OpenSans-ExtraBold': ['open-sans/800ExtraBold/OpenSans_800ExtraBold.ttf', latin],
  'Jost-Medium': ['jost/500Medium/Jost_500Medium.ttf', allScripts],
  'Jost-Bold': ['jost/700Bold/Jost_700Bold.ttf', latin],
  'RobotoMono-Regular': ['roboto-mono/400Regular/RobotoMono_400Regular.ttf', latin],
}

/**
 * The css tells which names and code points a font has. The prefix is cut off the names.
 */
const iconFonts = {
  FontAwesome: {
    font: 'font-awesome/fonts/fontawesome-webfont.ttf',
    css: 'font-awesome/css/font-awesome.css',
    prefix: 'fa-',
  },
  SimpleLineIcons: {
    font: 'simple-line-icons/fonts/Simple-Line-Icons.ttf',
    css: 'simple-line-icons/css/simple-line-icons.css',
    prefix: 'icon-',
  },
  IonIcons: {
    font: 'ionicons/dist/fonts/ionicons.ttf',
    css: 'ionicons/dist/css/ionicons.css',
    prefix: 'ion-',
  },
}

mkdirSync(target, { recursive: true })
for (const [name, [file, scripts]] of Object.entries(textFaces)) {
  // Turns the ranges into one text, since subsetFont takes the characters to keep as a string.
  const characters = scripts.flatMap(([first, last]) => range(first, last)).join('')
  await writeFont(name, `@expo-google-fonts/${file}`, characters)
}

for (const [name, { font, css, prefix }] of Object.entries(iconFonts)) {
  const glyphs = readGlyphs(readFileSync(`node_modules/${css}`, 'utf8'), prefix)
  writeFileSync(`${target}/${name}.json`, `${JSON.stringify(glyphs, null, 1)}\n`)
  // Only code points that the css names are requested, the same ones that the JSON file lists.
  await writeFont(name, font, String.fromCodePoint(...Object.values(glyphs)))
}

/**
 * Each section is headed by the folder that holds the license, such as jost or ionicons.
 */
const licenses = [
  ...['open-sans', 'jost', 'roboto-mono'].map(name => `@expo-google-fonts/${name}/LICENSE_FONT`),
  'ionicons/LICENSE',
  'simple-line-icons/LICENSE.md',
].map(file => `${file.split('/').at(-2)}\n\n${readFileSync(`node_modules/${file}`, 'utf8')}`)
// This must come after the licenses above, because it refers to their text, and before the count
// below, because it is a section too.
licenses.push(
  'font-awesome\n\nFont Awesome by Dave Gandy, under the SIL Open Font License 1.1 above.\n',
)
// The licenses of pictures and maps follow. Keep them.
const [known, border] = ['assets/LICENSES.txt', '\n---\n\n']
/**
 * Skips as many old sections as are written anew, six at present, and keeps the rest. The file
 * must therefore already begin with that many font sections: when a font package is added or
 * removed, adjust the file too, or a picture's license is lost or an old font section stays.
 */
const others = readFileSync(known, 'utf8').split(border).slice(licenses.length)
writeFileSync(known, [...licenses, ...others].join(border))

async function writeFont(name, file, characters) {
  const font = readFileSync(`node_modules/${file}`)
  for (const [extension, targetFormat] of [
    ['ttf', 'truetype'],
    ['woff2', 'woff2'],
  ]) {
    const subset = await subsetFont(font, characters, { targetFormat })
    writeFileSync(`${target}/${name}.${extension}`, subset)
  }
}

function readGlyphs(css, prefix) {
  // Matches rules that contain nothing but a content declaration, which leaves out the rules for
  // sizes and other styles.
  const rules = css.matchAll(/([^{}]+)\{\s*content:\s*"([^"]+)";?\s*\}/g)
  const selector = new RegExp(`\\.${prefix}([\\w-]+):before`, 'g')
  return Object.fromEntries(
    [...rules].flatMap(([, selectors, content]) => {
      // The css has either an escape, such as \f00d, which is read as hexadecimal 61453, or the
      // character itself.
      const code = content.startsWith('\\')
        ? Number.parseInt(content.slice(1), 16)
        : content.codePointAt(0)
      // One rule may have several selectors. Each of their names gets an entry with the same code,
      // so .fa-remove:before and .fa-close:before in one rule give remove and close.
      return [...selectors.matchAll(selector)].map(([, name]) => [name, code])
    }),
  )
}

function range(first, last) {
  // One more than the difference, as the last is included: 0x490 to 0x491 gives two characters.
  return Array.from({ length: last - first + 1 }, (_, i) => String.fromCodePoint(first + i))
}
