/*
 * Writes with the console functions as they were when this module loaded, so replacing them on
 * `console` later has no effect here.
 */
import { LogBox } from 'react-native'
import type { SystemConsole } from './types'

const { log, warn, error } = console

export const systemConsole = {
  write: (level, line) => (level === 'ERROR' ? error : level === 'WARN' ? warn : log)(line),
  writeError: line => error(line),
  muteNotices: prefixes => LogBox.ignoreLogs(prefixes),
} satisfies SystemConsole
