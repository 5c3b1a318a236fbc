import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

let own: string | undefined

/** APP_DATA_FOLDER, which outlives the process; without it the temporary folder. */
export const nodeDataFolder = () => process.env.APP_DATA_FOLDER || temporaryFolder()

/** A fresh folder, removed when the process ends. */
export function temporaryFolder() {
  if (!own) {
    const folder = mkdtempSync(join(tmpdir(), 'korvanta-'))
    process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
    // A process that a signal ends gets no exit event otherwise; test runners end theirs so.
    for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => process.exit())
    own = folder
  }
  return own
}
