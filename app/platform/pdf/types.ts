/** A log day on paper. It begins on a new page. */
export interface PrintedDay {
  title: string
  subtitle: string
  /** In the middle of the head. */
  note: string
  /** Vector pictures as texts. */
  logo: string
  graph: string
  fields: readonly { title: string; value: string }[]
  tables: readonly PrintedTable[]
  signature: { statement: string; image: string; caption: string } | null
}

export interface PrintedTable {
  title: string
  /** The shares of the width add up to 100. */
  columns: readonly { heading: string; width: number }[]
  rows: readonly (readonly string[])[]
}

export interface Pdf {
  /** Writes the days as a file. */
  write(days: readonly PrintedDay[], path: string): Promise<void>
}

/** What the browser's thread for PDFs is given. */
export interface PrintRequest {
  days: readonly PrintedDay[]
  /** Addresses of the faces of Open Sans. */
  fonts: { normal: string; bold: string }
}
