import type { KeyValue } from '../keyValue/types'

/** Secrets by key: letters, digits, ".", "-" and "_" make a key. */
export type SecureStorage = KeyValue
