/*
 * Wraps the browser's synchronous `localStorage` in async functions, so errors become rejected
 * promises.
 */
import type { KeyValue } from './types'

export const keyValue = {
  getItem: async key => localStorage.getItem(key),
  setItem: async (key, text) => localStorage.setItem(key, text),
  removeItem: async key => localStorage.removeItem(key),
} satisfies KeyValue
