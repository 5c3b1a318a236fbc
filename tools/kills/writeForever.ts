import type { LocalStore } from 'app/core/database'

/** What a killed writer left behind. */
export interface Found {
  /** The latest transaction, and how many there are. */
  last: number
  count: number
  /** The transactions that wrote the latest parts. Several mean that a transaction was torn. */
  parts: number[]
  integrity: string
}

type Report = (event: { found: Found } | { wrote: number }) => void

/** Returns a function that kills the writer. */
export type StartWriter = (report: Report) => Promise<() => Promise<unknown>>

/**
 * Reports what it finds, then writes one transaction after another until it is killed. It can't use
 * anything from outside, because a page gets it as text.
 */
export async function writeForever(db: Pick<LocalStore, 'dispatch'>, report: Report) {
  const found = await db.dispatch(async tx => {
    await tx.executeSql('CREATE TABLE IF NOT EXISTS killed (no INTEGER PRIMARY KEY)')
    await tx.executeSql(
      'CREATE TABLE IF NOT EXISTS killedPart (id INTEGER PRIMARY KEY, no, filler)',
    )
    await tx.executeSql('INSERT OR IGNORE INTO killedPart (id, no) VALUES (1, 0), (2, 0), (3, 0)')
    const counts = await tx.executeSql<{ last: number; count: number }>(
      'SELECT ifnull(max(no), 0) AS last, count(*) AS count FROM killed',
    )
    const parts = await tx.executeSql<{ no: number }>('SELECT DISTINCT no FROM killedPart')
    const check = await tx.executeSql<{ integrity_check: string }>('PRAGMA integrity_check')
    return {
      ...counts.one(),
      parts: parts.rows.map(({ no }) => no),
      integrity: check.rows.map(row => row.integrity_check).join(),
    }
  })
  report({ found })
  for (let no = found.last + 1; ; no++) {
    await db.dispatch(async tx => {
      await tx.executeSql('INSERT INTO killed (no) VALUES (@no)', [no])
      for (const id of [1, 2, 3]) {
        // Vary the length, so that pages are allocated and freed.
        await tx.executeSql(
          'UPDATE killedPart SET no = @no, filler = randomblob(abs(random() % 20000)) WHERE id = @id',
          [no, id],
        )
      }
    })
    report({ wrote: no })
  }
}
