const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')
const { buildSettings } = require('./scripts/buildSettings.mjs')

const config = getDefaultConfig(__dirname)
// The browser's SQLite and its fonts, and the land and the roads of the map.
config.resolver.assetExts.push('wasm', 'woff2', 'geojson', 'bin')
config.transformer.getTransformOptions = async () => ({
  transform: { inlineRequires: true },
})
const settings = buildSettings()
// The bundle holds the settings, so a bundle cached with other settings is of no use.
config.cacheVersion = JSON.stringify(settings)

const isOn = value => /^(yes|1|true)$/i.test(value)
// The terminal keeps the address in sight. With SHOW_LOG=yes the application's log goes there, too.
config.server.forwardClientLogs = isOn(process.env.SHOW_LOG)
// A driver's build leaves out what only developers use: to import it gives nothing.
const isForDrivers = !isOn(settings.APPDEBUG) && !isOn(settings.USE_MOCK_BACKEND)
const leftOut = ['simulation/', 'app/ui/screens/debug/', 'app/ui/gallery/Gallery.tsx'].map(path =>
  join(__dirname, path),
)
config.resolver.resolveRequest = (context, name, platform) => {
  // The chat provider's client brings these for old browsers. Required inline, they need themselves
  // to load, without end.
  if (name.startsWith('core-js/')) return { type: 'empty' }
  const found = context.resolveRequest(context, name, platform)
  const isLeftOut = isForDrivers && leftOut.some(path => found.filePath?.startsWith(path))
  return isLeftOut ? { type: 'empty' } : found
}

module.exports = config
