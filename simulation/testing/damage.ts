import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'

// What can happen to a phone's storage while the application isn't running. Each function takes the
// folder where the phone keeps its data.

/** Leaves secrets that can be neither read nor replaced. */
export function damageSecrets(folder: string, ...keys: string[]) {
  for (const key of keys) {
    const path = join(folder, 'secrets', key)
    rmSync(path, { force: true })
    mkdirSync(join(path, 'damaged'), { recursive: true })
  }
}
