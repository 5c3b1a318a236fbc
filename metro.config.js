const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)
// The databases of the browser run on SQLite compiled to WebAssembly.
config.resolver.assetExts.push('wasm')
config.transformer.getTransformOptions = async () => ({
  transform: { inlineRequires: true },
})

module.exports = config
