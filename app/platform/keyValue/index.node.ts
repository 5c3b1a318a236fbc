/*
 * Gives Node its key-value store by calling `nodeItems` with 'settings'.
 */
import { nodeItems } from '../nodeItems'
import type { KeyValue } from './types'

export const keyValue = nodeItems('settings') satisfies KeyValue
