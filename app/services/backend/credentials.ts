import type { AppInstall, UserPassword } from './types'

/** What authorizes an operation: the driver's access token, or one of these pairs. */
export type Credentials = string | AppInstall | UserPassword

/** Returns the value of the `Authorization` header. */
export function authorize(credentials: Credentials) {
  if (typeof credentials === 'string') return `JWT ${credentials}`
  return 'installId' in credentials
    ? basic(credentials.installId, credentials.installSecret)
    : basic(credentials.username, credentials.password)
}

function basic(name: string, secret: string) {
  const text = `${name}:${secret}`
  // Encode each character as one byte, or the whole text as UTF-8 if a character doesn't fit.
  const fits = [...text].every(character => character <= '\xff')
  return `Basic ${btoa(fits ? text : String.fromCharCode(...new TextEncoder().encode(text)))}`
}
