const { getDefaultConfig } = require('expo/metro-config')
const { buildSettings } = require('./scripts/buildSettings.mjs')

const config = getDefaultConfig(__dirname)
// The browser's SQLite and its fonts.
config.resolver.assetExts.push('wasm', 'woff2')
config.transformer.getTransformOptions = async () => ({
  transform: { inlineRequires: true },
})
// The bundle holds the settings, so a bundle cached with other settings is of no use.
config.cacheVersion = JSON.stringify(buildSettings())

module.exports = config
