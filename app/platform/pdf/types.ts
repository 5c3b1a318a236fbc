/** A log day on paper. It starts on a new page. */
export interface PrintedDay {
  title: string
  subtitle: string
  /** In the center of the page's header. */
  note: string
  /** Vector pictures as SVG text. */
  logo: string
  graph: string
  fields: readonly { title: string; value: string }[]
  tables: readonly PrintedTable[]
  signature: { statement: string; image: string; caption: string } | null
}

export interface PrintedTable {
  title: string
  /** The widths are percentages, which add up to 100. */
  columns: readonly { heading: string; width: number }[]
  rows: readonly (readonly string[])[]
}

export interface Pdf {
  /** Writes the days to a file. */
  write(days: readonly PrintedDay[], path: string): Promise<void>
}

/** What the browser's thread for PDFs receives. */
export interface PrintRequest {
  days: readonly PrintedDay[]
  /** Addresses of the Open Sans font files. */
  fonts: { normal: string; bold: string }
}
