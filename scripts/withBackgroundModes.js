const { withInfoPlist } = require('expo/config-plugins')

/**
 * Sets the only reasons for which iOS runs the app in the background. Removes those added by
 * packages.
 */
module.exports = (config, modes) =>
  withInfoPlist(config, result => {
    result.modResults.UIBackgroundModes = modes
    return result
  })
