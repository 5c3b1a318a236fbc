import type { AppInstall, UserPassword } from './types'

/** What an operation proves itself with: the driver's access token, or one of these pairs. */
export type Credentials = string | AppInstall | UserPassword

/** The value of the `Authorization` header. */
export function authorize(credentials: Credentials) {
  if (typeof credentials === 'string') return `JWT ${credentials}`
  return 'installId' in credentials
    ? basic(credentials.installId, credentials.installSecret)
    : basic(credentials.username, credentials.password)
}

function basic(name: string, secret: string) {
  const text = `${name}:${secret}`
  // One byte a character; what does not fit into bytes goes as UTF-8.
  const fits = [...text].every(character => character <= '\xff')
  return `Basic ${btoa(fits ? text : String.fromCharCode(...new TextEncoder().encode(text)))}`
}
