const { withInfoPlist } = require('expo/config-plugins')

/** Lets iOS run the application in the background for these alone: packages add some by themselves. */
module.exports = (config, modes) =>
  withInfoPlist(config, result => {
    result.modResults.UIBackgroundModes = modes
    return result
  })
