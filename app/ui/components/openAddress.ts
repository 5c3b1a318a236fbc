import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { Linking } from 'react-native'

const logger = getLogger('app.ui.components.openAddress')

/** Opens a web address outside the app, if the phone has an app for it. */
export async function openAddress(url: string) {
  try {
    if (await Linking.canOpenURL(url)) await Linking.openURL(url)
  } catch (error) {
    logger.debug(`cannot open ${url}, error=${describeError(error)}`)
  }
}
