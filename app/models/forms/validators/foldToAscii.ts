import { deviceInfo } from 'app/platform/deviceInfo'

/**
 * Replaces typographic quotes, dashes, ellipses and blanks in a text with plain ones. Returns other
 * values as is.
 */
export function foldToAscii(text: unknown) {
  if (typeof text !== 'string') return text
  return text
    .replace(/[\u00b4\u2018-\u201b]/g, "'")
    .replace(/[\u201c-\u201f]/g, '"')
    .replace(/\u2014/g, '--')
    .replace(/[\u2012\u2013]/g, '-')
    .replace(/\u2026/g, '...')
    .replace(/[\u00a0\u2000-\u200a\u202f]/g, ' ')
}

/** For text fields: the iOS keyboard inserts typographic characters automatically. */
export const iOSfoldToAscii = deviceInfo.os === 'ios' ? foldToAscii : undefined
