import type { KeyValue } from '../keyValue/types'

/** Stores secrets by key. A key consists of letters, digits, ".", "-" and "_". */
export type SecureStorage = KeyValue
