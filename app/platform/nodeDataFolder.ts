import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

let own: string | undefined

/**
 * Returns APP_DATA_FOLDER, which is kept after the process ends. If it isn't set, returns a
 * temporary folder.
 */
export const nodeDataFolder = () => process.env.APP_DATA_FOLDER || temporaryFolder()

/** Returns a new folder, which is deleted when the process ends. */
export function temporaryFolder() {
  if (!own) {
    const folder = mkdtempSync(join(tmpdir(), 'korvanta-'))
    process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
    // Otherwise, a process that is stopped by a signal gets no exit event. Test runners stop their
    // processes like this.
    for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => process.exit())
    own = folder
  }
  return own
}
