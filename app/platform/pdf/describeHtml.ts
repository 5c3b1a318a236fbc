/*
 * Builds a single HTML string, with one `section` per day and the style sheet included. Plain
 * texts pass through `toText`, but the logo and the graph are SVG markup and are inserted as they
 * are, so they must be well-formed. A change to the content also belongs in `describePages`,
 * because a test compares the two.
 */
import type { PrintedDay, PrintedTable } from './types'

/** Returns the days as a page for the phone's own printing. */
export const describeHtml = (days: readonly PrintedDay[]) =>
  `<!DOCTYPE html><html><head><meta charset="utf-8"><style>${style}</style></head><body>${days
    .map(describeDay)
    .join('')}</body></html>`

/**
 * The page break applies from the second section on, so no empty page comes first.
 * `print-color-adjust` keeps the stripes, which printing may otherwise drop. `minmax(0, 1fr)`
 * keeps the three columns equally wide even if a value is long, and `overflow-wrap` then breaks
 * that value.
 */
const style = `
@page { size: 11in 8.5in; margin: 0.25in }
body { margin: 0; font: 8pt "Open Sans", sans-serif; -webkit-print-color-adjust: exact }
section + section { break-before: page }
header { display: flex; justify-content: space-between; align-items: center }
header > * { flex: 1 }
h1 { margin: 0; font-size: 14pt; text-transform: uppercase }
h2 { margin: 10pt 0 3pt; font-size: 10pt; break-after: avoid }
.note { font-weight: bold; text-align: center; text-transform: uppercase }
.logo { display: flex; justify-content: flex-end; align-items: center; gap: 4pt; font: bold 12pt "Open Sans", sans-serif }
.logo svg { width: 28pt; height: 28pt }
.fields { display: grid; grid-template-columns: repeat(3, minmax(0, 1fr)); gap: 3pt; margin: 8pt 0; overflow-wrap: anywhere }
section > svg { display: block; width: 100%; height: auto }
.fields span { color: #444444; text-transform: uppercase }
.fields b { display: block; min-height: 12pt; font-size: 9pt }
table { width: 100%; table-layout: fixed; border-collapse: collapse }
th, td { padding: 2pt 4pt; text-align: left; vertical-align: top; overflow-wrap: anywhere }
th { text-transform: uppercase }
tr { break-inside: avoid }
tbody tr:nth-child(odd) { background: #eeeeee }
.signature { margin-top: 30pt; break-inside: avoid }
.signature div { width: 320pt; padding: 4pt; border: 1pt solid black }
.signature img { display: block; max-width: 310pt; max-height: 90pt }`

function describeDay(day: PrintedDay) {
  const { title, subtitle, note, logo, fields, graph, tables, signature } = day
  const cells = fields.map(
    field => `<div><span>${toText(field.title)}</span><b>${toText(field.value)}</b></div>`,
  )
  // Without a signature this is null, which the template below turns into an empty text.
  // Otherwise, the word "null" would be printed.
  const signed =
    signature &&
    `<div class="signature"><div>${toText(signature.statement)}<img alt="" src="${toText(signature.image)}"></div>${toText(signature.caption)}</div>`
  return `<section>
<header><div><h1>${toText(title)}</h1>${toText(subtitle)}</div><div class="note">${toText(note)}</div><div class="logo">${logo} Korvanta</div></header>
<div class="fields">${cells.join('')}</div>
${graph}
${tables.map(describeTable).join('')}
${signed ?? ''}
</section>`
}

function describeTable({ title, columns, rows }: PrintedTable) {
  // Because of `table-layout: fixed`, these widths hold whatever the cells contain: 30 and 70
  // split the page's width into 30% and 70%.
  const widths = columns.map(({ width }) => `<col style="width:${width}%">`)
  const headings = columns.map(({ heading }) => `<th>${toText(heading)}</th>`)
  const body = rows.map(row => `<tr>${row.map(text => `<td>${toText(text)}</td>`).join('')}</tr>`)
  return `<h2>${toText(title)}</h2><table><colgroup>${widths.join('')}</colgroup><thead><tr>${headings.join('')}</tr></thead><tbody>${body.join('')}</tbody></table>`
}

const entities: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
}

/**
 * Replaces all four characters in one pass, so the ampersand of an inserted entity isn't escaped
 * again. The quote matters because the signature's image stands in an attribute.
 */
const toText = (text: string) => text.replace(/[&<>"]/g, character => entities[character])
