/*
 * Registers a bundled font with the page, and rejects if it can't be loaded.
 */
import { Asset } from 'expo-asset'
import type { Fonts } from './types'

export const fonts = {
  async load(name, file) {
    const face = new FontFace(name, `url(${Asset.fromModule(file).uri})`)
    document.fonts.add(face)
    await face.load()
  },
} satisfies Fonts
