/*
 * Builds the description from which `pdfmake` lays out the file. For each day, it lists a header
 * in three columns, the fields, the graph, the tables and, if there is one, the signature. The
 * days share one flat list, so a new page is requested by a day's first element. Texts are plain
 * values here and need no escaping, unlike in `describeHtml`, which has to offer the same content.
 */
import type { Content, TableCell, TDocumentDefinitions } from 'pdfmake/interfaces'
import type { PrintedDay, PrintedTable } from './types'

const small = 8
const stripe = '#EEEEEE'

/**
 * Returns the days for `pdfmake`: letter paper in landscape format, with margins of a quarter inch.
 */
export const describePages = (days: readonly PrintedDay[]): TDocumentDefinitions => ({
  pageSize: 'LETTER',
  pageOrientation: 'landscape',
  pageMargins: 18,
  defaultStyle: { font: 'OpenSans', fontSize: small },
  content: days.flatMap(describeDay),
})

/**
 * The index comes from `flatMap`. Day 0 requests no page break, because the document already
 * begins with a new page. The signature is `unbreakable`, so its statement, picture and caption
 * stay on one page.
 */
function describeDay(day: PrintedDay, index: number): Content[] {
  const { signature } = day
  return [
    {
      ...(index > 0 && { pageBreak: 'before' as const }),
      columns: [
        {
          stack: [{ text: day.title.toUpperCase(), bold: true, fontSize: 14 }, day.subtitle || ' '],
        },
        { text: day.note.toUpperCase(), bold: true, alignment: 'center', margin: [0, 6, 0, 0] },
        {
          columns: [
            { text: '', width: '*' },
            { svg: day.logo, width: 28 },
            { text: 'Korvanta', width: 'auto', bold: true, fontSize: 12, margin: [4, 6, 0, 0] },
          ],
        },
      ],
    },
    { ...describeFields(day), margin: [0, 8, 0, 8] },
    { svg: day.graph },
    ...day.tables.map(describeTable),
    ...(signature
      ? [
          {
            unbreakable: true,
            margin: [0, 30, 0, 0] as [number, number, number, number],
            stack: [
              {
                table: {
                  widths: [320],
                  body: [
                    [{ stack: [signature.statement, { image: signature.image, fit: [310, 90] }] }],
                  ],
                },
              } satisfies Content,
              { text: signature.caption, margin: [0, 4, 0, 0] } satisfies Content,
            ],
          },
        ]
      : []),
  ]
}

/** Arranges the fields in three columns, read from left to right. */
function describeFields({ fields }: PrintedDay): Extract<Content, { table: unknown }> {
  // The space stands in for an empty value, so that the line below the title keeps its height.
  const cells: TableCell[] = fields.map(({ title, value }) => ({
    stack: [
      { text: title.toUpperCase(), color: '#444444' },
      { text: value || ' ', bold: true, fontSize: 9 },
    ],
  }))
  // Starts a row at each index that is divisible by 3 and skips the others: six fields give the
  // cells 0 to 2 and 3 to 5.
  const rows = cells.flatMap((_, index) => (index % 3 ? [] : [cells.slice(index, index + 3)]))
  return { layout: 'noBorders', table: { widths: ['33.3%', '33.3%', '33.3%'], body: rows } }
}

function describeTable({ title, columns, rows }: PrintedTable): Content {
  // The title spans the whole table, but `pdfmake` still expects a cell for each column that it
  // covers. With two columns, the first row is the title and one empty text.
  const head = [
    [
      { text: title, bold: true, fontSize: 10, colSpan: columns.length },
      ...columns.slice(1).map(() => ''),
    ],
    columns.map(({ heading }) => ({ text: heading.toUpperCase(), bold: true })),
  ]
  // Both head rows are repeated when the table continues on another page, and they don't stay
  // behind without a row below them. The stripes count only the rows of data, so the first one is
  // colored, as in the HTML.
  return {
    layout: { hLineWidth: () => 0, vLineWidth: () => 0 },
    margin: [0, 10, 0, 0],
    table: {
      headerRows: head.length,
      keepWithHeaderRows: 1,
      dontBreakRows: true,
      widths: columns.map(({ width }) => `${width}%`),
      body: [
        ...head,
        ...rows.map((row, index) =>
          row.map(text => ({ text, ...(index % 2 === 0 && { fillColor: stripe }) })),
        ),
      ],
    },
  }
}
