import { deviceInfo } from 'app/platform/deviceInfo'

/** Replaces typographic quotes and dashes in a text with plain ones. Returns other values as is. */
export function foldToAscii(text: unknown) {
  if (typeof text !== 'string') return text
  return text
    .replace(/[\u00b4\u2018-\u201b]/g, "'")
    .replace(/[\u201c-\u201f]/g, '"')
    .replace(/\u2014/g, '--')
    .replace(/[\u2012\u2013]/g, '-')
}

/** For text fields: the iOS keyboard inserts typographic quotes and dashes automatically. */
export const iOSfoldToAscii = deviceInfo.os === 'ios' ? foldToAscii : undefined
