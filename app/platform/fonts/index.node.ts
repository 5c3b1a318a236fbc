/*
 * Loads nothing, because Node draws no text with fonts.
 */
import type { Fonts } from './types'

export const fonts = {
  async load() {},
} satisfies Fonts
