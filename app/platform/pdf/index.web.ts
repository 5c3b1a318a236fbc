/*
 * Starts a worker for each PDF, waits for its single answer and writes the bytes. An answer
 * without `bytes` or a failed worker rejects the promise, so no file is written then.
 */
import { Asset } from 'expo-asset'
import bold from '../../../assets/fonts/OpenSans-Bold.ttf'
import normal from '../../../assets/fonts/OpenSans-Regular.ttf'
import { files } from '../files'
import type { Pdf, PrintRequest } from './types'

/**
 * Made absolute, because the worker would resolve a relative address against its own script.
 */
const getAddress = (font: number) =>
  new URL(Asset.fromModule(font).uri, window.location.href).toString()

export const pdf = {
  async write(days, path) {
    const worker = new Worker(new URL('./pdf.worker', window.location.href))
    try {
      const bytes = await new Promise<Uint8Array<ArrayBuffer>>((resolve, reject) => {
        worker.onmessage = ({ data }) =>
          data.bytes ? resolve(data.bytes) : reject(new Error(data.error))
        // Covers what the worker can't answer itself, such as a script that doesn't load.
        worker.onerror = event => reject(new Error(event.message || 'the PDF worker has failed'))
        const fonts = { normal: getAddress(normal), bold: getAddress(bold) }
        worker.postMessage({ days, fonts } satisfies PrintRequest)
      })
      await files.write(path, bytes)
    } finally {
      // Also ends the thread after a failure.
      worker.terminate()
    }
  },
} satisfies Pdf
