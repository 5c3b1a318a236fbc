import { setValueForKeyPath } from 'app/core/keyPath'
import type { Operation } from './execute'
import type { Upload } from './files'

/** Reads an operation whose files are sent as separate parts, and puts them where they belong. */
export function readMultipart(body: Uint8Array, boundary: string): Operation {
  const parts = splitParts(body, boundary)
  const operation = JSON.parse(readText(parts.get('operations')))
  const map: Record<string, string[]> = JSON.parse(readText(parts.get('map')))
  for (const [name, fields] of Object.entries(map)) {
    for (const field of fields) setValueForKeyPath(operation, field, parts.get(name))
  }
  return operation
}

function splitParts(body: Uint8Array, boundary: string) {
  // Use one letter per byte, so that positions in the text are positions in the body.
  const text = `\r\n${readLatin1(body)}`
  const parts = new Map<string, Upload>()
  for (const part of text.split(`\r\n--${boundary}`).slice(1, -1)) {
    const end = part.indexOf('\r\n\r\n')
    const headers = part.slice(0, end)
    const name = /; name="([^"]*)"/.exec(headers)?.[1] ?? ''
    const type = /\r\nContent-Type: (\S+)/i.exec(headers)?.[1] ?? 'application/octet-stream'
    parts.set(name, { type, bytes: toBytes(part.slice(end + 4)) })
  }
  return parts
}

function readLatin1(bytes: Uint8Array) {
  let text = ''
  for (let start = 0; start < bytes.length; start += 8192)
    text += String.fromCharCode(...bytes.subarray(start, start + 8192))
  return text
}

const toBytes = (latin1: string) => Uint8Array.from(latin1, letter => letter.charCodeAt(0))

const readText = (part?: Upload) => new TextDecoder().decode(part?.bytes)
