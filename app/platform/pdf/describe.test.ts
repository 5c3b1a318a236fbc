/*
 * Describes the same day for both ways of printing and compares the content, so a text or picture
 * added to only one of them fails the test. The HTML is split at its tags, and the other
 * description is walked recursively. Both lists are then trimmed, capitalized and sorted, so
 * layout and order don't count, but repeated texts do.
 */
import { expect, test } from 'vitest'
import { describeHtml } from './describeHtml'
import { describePages } from './describePages'
import type { PrintedDay } from './types'

const day: PrintedDay = {
  title: 'Daily log',
  subtitle: 'March 5, 2024',
  note: 'Exempt',
  logo: '<svg id="logo"></svg>',
  graph: '<svg id="graph"></svg>',
  fields: [
    { title: 'Driver', value: 'Lee "Zoë" & Sons' },
    { title: 'Truck', value: 'PL-101' },
    { title: 'Trailer', value: '' },
    { title: 'Miles', value: '412' },
  ],
  tables: [
    {
      title: 'Events',
      columns: [
        { heading: 'Time', width: 30 },
        { heading: 'Place', width: 70 },
      ],
      rows: [
        ['8:00 AM', '2 mi < Ames'],
        ['9:00 AM', 'Depot'],
      ],
    },
  ],
  signature: { statement: 'I certify', image: 'data:image/png;base64,AA==', caption: 'Lee' },
}

test("the phones' own printing has the same content as the other PDFs", () => {
  // The style sheet would otherwise count as a printed text.
  const html = describeHtml([day]).replace(/<style>.*<\/style>/s, '')
  // The two groups keep pictures and image sources in the result, while other tags only separate
  // texts. A group that doesn't match yields `undefined`, which `decode` turns into an empty text.
  const printed = html.split(/(<svg.*?<\/svg>)|<img[^>]* src="([^"]*)">|<[^>]*>/s).map(decode)
  expect(tidy(printed)).toEqual(tidy(listTexts(describePages([day]).content)))
})

/** Returns everything in a description for `pdfmake`, including pictures. */
function listTexts(content: unknown): unknown[] {
  if (Array.isArray(content)) return content.flatMap(listTexts)
  if (typeof content !== 'object' || content === null) return [content]
  // Only these keys lead to content. Layout values such as `width` and `margin` are left out.
  const { text, svg, image, stack, columns, table } = content as Record<string, unknown>
  const cells = (table as { body: unknown } | undefined)?.body
  return [text, svg, image, stack, columns, cells].flatMap(listTexts)
}

/**
 * The ampersand comes last. Otherwise, an escaped "&lt;" in the original text would be decoded
 * twice and end as "<".
 */
const decode = (text = '') =>
  text
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replaceAll('&amp;', '&')

/** Makes the texts comparable. The phone's printing writes some of them in capitals. */
const tidy = (texts: readonly unknown[]) =>
  texts
    .map(text =>
      String(text ?? '')
        .trim()
        .toUpperCase(),
    )
    .filter(Boolean)
    .sort()
