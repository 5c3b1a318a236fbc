import { printToFileAsync } from 'expo-print'
import { files } from '../files'
import { describeHtml } from './describeHtml'
import type { Pdf } from './types'

/** Letter paper in landscape format, with margins of a quarter inch. */
const paper = { width: 792, height: 612, margins: { top: 18, right: 18, bottom: 18, left: 18 } }

/**
 * In percent. Otherwise, Android prints with the text size that the driver has set for the screen.
 */
const textZoom = 100

export const pdf = {
  async write(days, path) {
    const { uri } = await printToFileAsync({ html: describeHtml(days), textZoom, ...paper })
    await files.move(uri, path)
  },
} satisfies Pdf
