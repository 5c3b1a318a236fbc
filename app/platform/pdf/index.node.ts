/*
 * Creates the file within the Node process. The fonts are found from the working directory, so the
 * process must run in the project's root folder.
 */
import { files } from '../files'
import { renderDays } from './renderDays'
import type { Pdf } from './types'

const font = (name: string) => `${process.cwd()}/assets/fonts/OpenSans-${name}.ttf`

export const pdf = {
  async write(days, path) {
    // Loaded on the first write, so importing this module stays cheap.
    const { default: pdfMake } = await import('pdfmake/js/index.js')
    pdfMake.setFonts({ OpenSans: { normal: font('Regular'), bold: font('Bold') } })
    // No address is fetched, so pictures have to arrive as data.
    pdfMake.setUrlAccessPolicy(() => false)
    pdfMake.setLocalAccessPolicy(file => file.startsWith(`${process.cwd()}/assets/fonts/`))
    await files.write(path, new Uint8Array(await renderDays(pdfMake, days)))
  },
} satisfies Pdf
