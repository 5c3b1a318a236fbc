/*
 * Gets a picture from the browser's file dialog, draws it on a canvas and saves the result as a
 * temporary JPEG file. Every picture goes this way, even without options.
 */
import { files } from 'app/platform/files'
import type { ImagePicker, PhotoOptions } from './types'

export const imagePicker = {
  takePhoto: async ({ frontCamera, ...options } = {}) =>
    take(await askForFile(frontCamera ? 'user' : 'environment'), options),
  choosePhoto: async (options = {}) => take(await askForFile(), options),
} satisfies ImagePicker

/**
 * Asks for a picture. If a camera is given, phones open it, but other browsers still ask for a
 * file.
 */
function askForFile(camera?: 'user' | 'environment') {
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', accept: 'image/*' })
  if (camera) input.setAttribute('capture', camera)
  return new Promise<File | undefined>(resolve => {
    input.onchange = () => resolve(input.files?.[0])
    // Without this, the promise would stay pending after canceling. `take` turns undefined into
    // null.
    input.oncancel = () => resolve(undefined)
    input.click()
  })
}

async function take(
  file: File | undefined,
  { cropTo, maxSide = Infinity, quality = 0.9 }: PhotoOptions,
) {
  if (!file) return null
  const photo = await createImageBitmap(file)
  // At most 1, so that small photos aren't enlarged. A `maxSide` of 1000 reduces 4000 × 3000 by
  // 0.25 to 1000 × 750.
  const reduction = Math.min(1, maxSide / Math.max(photo.width, photo.height))
  const width = cropTo?.width ?? Math.round(photo.width * reduction)
  const height = cropTo?.height ?? Math.round(photo.height * reduction)
  // Use the center of the photo, as large as the new shape allows.
  const scale = Math.max(width / photo.width, height / photo.height)
  // To crop 4000 × 3000 to 300 × 300, the scale is the larger of 0.075 and 0.1. The cut is then
  // 3000 × 3000 and starts 500 pixels from the left.
  const [cutWidth, cutHeight] = [width / scale, height / scale]
  const [left, top] = [(photo.width - cutWidth) / 2, (photo.height - cutHeight) / 2]

  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(photo, left, top, cutWidth, cutHeight, 0, 0, width, height)
  // Frees the decoded photo's memory without waiting for garbage collection.
  photo.close()
  const image = await canvas.convertToBlob({ type: 'image/jpeg', quality })

  const path = `${files.temporary}/${crypto.randomUUID()}.jpg`
  await files.write(path, new Uint8Array(await image.arrayBuffer()))
  return path
}
