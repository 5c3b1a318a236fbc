// The two forms of the package, which has no types of its own for either.
declare module 'pdfmake/js/index.js' {
  import type * as PdfMake from 'pdfmake'

  const pdfMake: typeof PdfMake
  export default pdfMake
}

declare module 'pdfmake/build/pdfmake' {
  import type * as PdfMake from 'pdfmake'

  const pdfMake: typeof PdfMake
  export default pdfMake
}
