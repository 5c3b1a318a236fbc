const { withInfoPlist } = require('expo/config-plugins')

/** Replaces the background modes for iOS, because packages automatically add some of their own. */
module.exports = (config, modes) =>
  withInfoPlist(config, result => {
    result.modResults.UIBackgroundModes = modes
    return result
  })
