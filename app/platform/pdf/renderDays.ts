import type * as PdfMake from 'pdfmake'
import { describePages } from './describePages'
import type { PrintedDay } from './types'

type Maker = Pick<typeof PdfMake, 'createPdf'>

/**
 * Creates the PDF file. A picture that can't be decoded would prevent the whole file, so each one
 * is tested first.
 */
export async function renderDays(pdfMake: Maker, days: readonly PrintedDay[]) {
  const images = new Set(days.flatMap(({ signature }) => signature?.image ?? []))
  for (const image of images) {
    const isReadable = await pdfMake
      .createPdf({ content: [{ image }], defaultStyle: { font: 'OpenSans' } })
      .getBuffer()
      .then(
        () => true,
        () => false,
      )
    if (!isReadable) images.delete(image)
  }
  const readable = days.map(day =>
    day.signature && !images.has(day.signature.image) ? { ...day, signature: null } : day,
  )
  return pdfMake.createPdf(describePages(readable)).getBuffer()
}
