import { setValueForKeyPath } from 'app/core/keyPath'
import { files } from 'app/platform/files'
import { contentTypeForPath, getFilename } from './fileTypes'

/** A file that replaces values in the variables. `fields` are the dotted paths of the values. */
export interface Attachment {
  path: string
  fields: readonly string[]
}

/** Returns a body with an operation and its files, and the content type of the body. */
export async function encodeMultipart(operations: object, attachments: readonly Attachment[]) {
  const boundary = `korvanta-${crypto.randomUUID()}`
  const map: Record<string, string[]> = {}
  // Replace the values in a copy, because the caller still needs its own.
  const envelope = JSON.parse(JSON.stringify(operations))
  for (const [index, { fields }] of attachments.entries()) {
    map[index] = fields.map(field => `variables.${field}`)
    for (const field of map[index]) setValueForKeyPath(envelope, field, null)
  }

  const begin = (name: string, type: string) =>
    `--${boundary}\r\nContent-Disposition: form-data; name=${name}\r\nContent-Type: ${type}\r\n\r\n`
  const parts = [
    `${begin('"operations"', 'application/json')}${JSON.stringify(envelope)}\r\n`,
    `${begin('"map"', 'application/json')}${JSON.stringify(map)}\r\n`,
    ...attachments.flatMap(({ path }, index) => {
      const filename = encodeURI(getFilename(path))
      const start = begin(`"${index}"; filename="${filename}"`, contentTypeForPath(path))
      return [start, { path }, '\r\n']
    }),
    `--${boundary}--\r\n`,
  ]
  return {
    body: await files.openBody(parts),
    type: `multipart/form-data; boundary=${boundary}`,
  }
}
