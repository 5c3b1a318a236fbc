import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { type FontSource, loadAsync } from 'expo-font'
import { firstFonts, laterFonts } from './fontFiles'
import { type FontName, fontFamily } from './fonts'

const logger = getLogger('app.ui.theme')

/**
 * Loads every face the application draws with; the first screen with text waits for it, but not
 * for ever: on a bad line a log in a plain face is better than none.
 */
export async function loadFonts(patience = 3000) {
  load(laterFonts).catch(reportFailure)
  const waiting = new Promise<void>(resolve => setTimeout(resolve, patience))
  await Promise.race([load(firstFonts).catch(reportFailure), waiting])
}

function load(fonts: Partial<Record<FontName, FontSource>>) {
  const named = Object.entries(fonts).map(([name, file]) => [fontFamily(name as FontName), file])
  return loadAsync(Object.fromEntries(named))
}

function reportFailure(error: unknown) {
  logger.warn(`fonts missing, error=${describeError(error)}`)
}
