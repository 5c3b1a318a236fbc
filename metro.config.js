const { getDefaultConfig } = require('expo/metro-config')
const { buildSettings } = require('./scripts/buildSettings.mjs')

const config = getDefaultConfig(__dirname)
// The databases of the browser run on SQLite compiled to WebAssembly.
config.resolver.assetExts.push('wasm')
config.transformer.getTransformOptions = async () => ({
  transform: { inlineRequires: true },
})
// The bundle holds the settings, so a bundle cached with other settings is of no use.
config.cacheVersion = JSON.stringify(buildSettings())

module.exports = config
