/*
 * Keeps secrets in the `nodeItems` store named `secrets`.
 */
import { nodeItems } from '../nodeItems'
import type { SecureStorage } from './types'

export const secureStorage = nodeItems('secrets') satisfies SecureStorage
