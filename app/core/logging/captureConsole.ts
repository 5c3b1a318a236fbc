/*
 * Replaces methods of the global console with functions that join their arguments into one message
 * and send it to the logger `console`. The original methods are kept in a closure until the
 * returned function puts them back.
 */
import { getLogger } from './Logger'
import type { Level } from './records'

const levels = {
  log: 'INFO',
  debug: 'DEBUG',
  info: 'INFO',
  warn: 'WARN',
  error: 'ERROR',
  assert: 'ERROR',
} satisfies Record<string, Level>

/**
 * Redirects output from `console` to the log. Harmless notices get the level DEBUG. Returns a
 * function that restores the console.
 */
export function captureConsole(noticePrefixes: string[]) {
  const logger = getLogger('console')
  const { log, debug, info, warn, error, assert } = console

  const capture =
    (level: Level) =>
    (...args: unknown[]) => {
      const message = formatArguments(args)
      // Prefixes are compared with the finished message, after placeholders have been filled in.
      const isNotice = noticePrefixes.some(prefix => message.startsWith(prefix))
      logger.log(isNotice ? 'DEBUG' : level, message)
    }
  for (const method of ['log', 'debug', 'info', 'warn', 'error'] as const)
    console[method] = capture(levels[method])
  const failed = capture(levels.assert)
  console.assert = (condition, ...args) => {
    if (!condition) failed('Assertion failed:', ...args)
  }

  return () => {
    Object.assign(console, { log, debug, info, warn, error, assert })
  }
}

function formatArguments([first, ...rest]: unknown[]) {
  if (typeof first !== 'string') return [first, ...rest].map(describe).join(' ')
  // Each placeholder takes the next argument, and those left over are appended: `('%s of %d', 1,
  // 2, 3)` becomes `1 of 2 3`.
  const text = first.replace(/%([sdifoOc%])/g, (placeholder, kind) => {
    if (kind === '%') return '%'
    if (!rest.length) return placeholder
    const value = describe(rest.shift())
    // The value for %c is a style.
    return kind === 'c' ? '' : value
  })
  return [text, ...rest.map(describe)].join(' ')
}

function describe(value: unknown) {
  // `JSON.stringify` would turn most errors into `{}`, because message and stack aren't
  // enumerable.
  if (value instanceof Error) return value.stack ?? String(value)
  if (typeof value !== 'object') return String(value)
  try {
    return JSON.stringify(value)
  } catch {
    // Circular structures and BigInt values inside an object make `JSON.stringify` throw.
    return String(value)
  }
}
