const { buildSettings } = require('./scripts/buildSettings.mjs')

module.exports = ({ config }) => ({ ...config, extra: { settings: buildSettings() } })
