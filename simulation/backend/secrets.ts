import { pbkdf2 } from '@noble/hashes/pbkdf2.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

export interface PasswordDigest {
  salt: string
  digest: string
}

/** Only use this for random secrets, such as access tokens and the secrets of installations. */
export const digestSecret = (secret: string) => bytesToHex(sha256(utf8ToBytes(secret)))

export function digestPassword(password: string, salt: string = crypto.randomUUID()) {
  const digest = pbkdf2(sha256, password, salt, { c: 1000, dkLen: 32 })
  return { salt, digest: bytesToHex(digest) } satisfies PasswordDigest
}

export const isPassword = (password: string, { salt, digest }: PasswordDigest) =>
  digestPassword(password, salt).digest === digest
