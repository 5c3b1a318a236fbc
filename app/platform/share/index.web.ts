import { files } from '../files'
import type { ShareFile } from './types'

/**
 * Shares a file. Saves it instead if the browser can't share files, or refuses because the press
 * was too long ago.
 */
export const shareFile: ShareFile = async ({ path, type, title, subject }) => {
  const name = path.slice(path.lastIndexOf('/') + 1)
  const file = new File([await files.readBytes(path)], name, { type })
  const message = { files: [file], title: subject, text: title }
  if (navigator.canShare?.(message)) {
    try {
      await navigator.share(message)
      return
    } catch (error) {
      // The driver canceled.
      if ((error as DOMException).name === 'AbortError') return
    }
  }
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
