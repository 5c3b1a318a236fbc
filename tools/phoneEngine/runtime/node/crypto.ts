/*
 * Provides Node's createHash for three algorithms on top of incremental hashers. Text is hashed as
 * UTF-8, update can be chained, and digest returns a Buffer unless an encoding is given.
 */
import { md5, sha1 } from '@noble/hashes/legacy.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { Buffer, type Encoding } from './buffer'

const hashes = { md5, sha1, sha256 }

export function createHash(name: keyof typeof hashes) {
  const hash = hashes[name].create()
  return {
    update(content: string | Uint8Array) {
      hash.update(typeof content === 'string' ? Buffer.from(content) : Uint8Array.from(content))
      return this
    },
    digest(encoding?: Encoding) {
      const bytes = Buffer.from(hash.digest())
      return encoding ? bytes.toString(encoding) : bytes
    },
  }
}
