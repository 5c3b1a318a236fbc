/**
 * Merges the generated build settings into the Expo config, exposing all but
 * `GOOGLE_SERVICES_FILE` under `extra.settings`.
 */
const { buildSettings } = require('./scripts/buildSettings.mjs')

const { GOOGLE_SERVICES_FILE, ...settings } = buildSettings()

module.exports = ({ config }) => ({
  ...config,
  android: { ...config.android, googleServicesFile: GOOGLE_SERVICES_FILE || undefined },
  extra: { settings },
})
