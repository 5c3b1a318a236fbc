import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { KeyValue } from './keyValue/types'
import { nodeDataFolder } from './nodeDataFolder'

/** One file an item, which only this user of the machine can read. */
export const nodeItems = (name: string): KeyValue => {
  const path = (key: string) => join(nodeDataFolder(), name, encodeURIComponent(key))
  let writing: Promise<unknown> = Promise.resolve()
  return {
    getItem: key =>
      readFile(path(key), 'utf8').catch(error => {
        if (error.code === 'ENOENT') return null
        throw error
      }),
    // One after the other: of two changes at once the later one holds.
    setItem(key, text) {
      const file = path(key)
      const written = writing.then(() => write(file, text))
      writing = written.catch(() => {})
      return written
    },
    removeItem: key => rm(path(key), { force: true }),
  }
}

async function write(file: string, text: string) {
  await mkdir(dirname(file), { recursive: true, mode: 0o700 })
  // A write cut short must not take the old text with it.
  await writeFile(`${file}~`, text, { mode: 0o600 })
  await rename(`${file}~`, file)
}
