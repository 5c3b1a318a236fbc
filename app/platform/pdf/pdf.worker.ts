import pdfMake from 'pdfmake/build/pdfmake'
import { renderDays } from './renderDays'
import type { PrintRequest } from './types'

// Laying out a week takes seconds on a cheap phone, so it runs in a separate thread.
self.onmessage = async ({ data: { days, fonts } }: MessageEvent<PrintRequest>) => {
  try {
    pdfMake.setFonts({ OpenSans: fonts })
    self.postMessage({ bytes: await renderDays(pdfMake, days) })
  } catch (error) {
    self.postMessage({ error: String(error) })
  }
}
