import { deviceInfo } from 'app/platform/deviceInfo'

/** Makes plain quotes and dashes of the typographic ones; an absent value stays as it is. */
export function foldToAscii(text: unknown) {
  if (typeof text !== 'string') return text
  return text
    .replace(/[\u00b4\u2018-\u201b]/g, "'")
    .replace(/[\u201c-\u201f]/g, '"')
    .replace(/\u2014/g, '--')
    .replace(/[\u2012\u2013]/g, '-')
}

/** For text fields: the keyboard of iOS puts in typographic quotes and dashes by itself. */
export const iOSfoldToAscii = deviceInfo.os === 'ios' ? foldToAscii : undefined
