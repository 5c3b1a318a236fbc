import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { fonts } from 'app/platform/fonts'
import { firstFonts, laterFonts } from './fontFiles'
import { type FontName, fontFamily } from './fonts'

const logger = getLogger('app.ui.theme')

/**
 * Loads the app's fonts. The first screen with text waits for this, but only for `maxWaitMs` ms. On
 * a slow connection, a log in a plain font is better than none.
 */
export async function loadFonts(maxWaitMs = 3000) {
  load(laterFonts).catch(reportFailure)
  const waiting = new Promise<void>(resolve => setTimeout(resolve, maxWaitMs))
  await Promise.race([load(firstFonts).catch(reportFailure), waiting])
}

function load(files: Partial<Record<FontName, number>>) {
  const named = Object.entries(files)
  return Promise.all(named.map(([name, file]) => fonts.load(fontFamily(name as FontName), file)))
}

function reportFailure(error: unknown) {
  logger.warn(`fonts missing, error=${describeError(error)}`)
}
