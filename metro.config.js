const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')
const { buildSettings } = require('./scripts/buildSettings.mjs')

const config = getDefaultConfig(__dirname)
// SQLite and the fonts for browsers, and the map's land and roads.
config.resolver.assetExts.push('wasm', 'woff2', 'geojson', 'bin')
config.transformer.getTransformOptions = async () => ({
  transform: { inlineRequires: true },
})
const settings = buildSettings()
// The settings are part of the bundle, so bundles that were cached with other settings are stale.
config.cacheVersion = JSON.stringify(settings)

const isOn = value => /^(yes|1|true)$/i.test(value)
// The log would push the app's address out of the terminal. `SHOW_LOG=yes` shows the log anyway.
config.server.forwardClientLogs = isOn(process.env.SHOW_LOG)
// Builds for drivers leave out the code for developers. Importing it returns an empty module.
const isForDrivers = !isOn(settings.APPDEBUG) && !isOn(settings.USE_MOCK_BACKEND)
const leftOut = ['simulation/', 'app/ui/screens/debug/', 'app/ui/gallery/Gallery.tsx'].map(path =>
  join(__dirname, path),
)
config.resolver.resolveRequest = (context, name, platform) => {
  // The chat library imports these polyfills for old browsers. With `inlineRequires`, they would
  // import each other in an endless loop.
  if (name.startsWith('core-js/')) return { type: 'empty' }
  const found = context.resolveRequest(context, name, platform)
  const isLeftOut = isForDrivers && leftOut.some(path => found.filePath?.startsWith(path))
  return isLeftOut ? { type: 'empty' } : found
}

module.exports = config
