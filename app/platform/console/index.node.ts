/*
 * Sends log lines to standard output and errors to standard error.
 */
import type { SystemConsole } from './types'

const { log } = console

export const systemConsole = {
  write: (_, line) => log(line),
  writeError: line => {
    process.stderr.write(`${line}\n`)
  },
  muteNotices: () => {},
} satisfies SystemConsole
