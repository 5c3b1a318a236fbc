import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { KeyValue } from './keyValue/types'
import { nodeDataFolder } from './nodeDataFolder'

/** Stores each item in a file that only this user of the machine can read. */
export const nodeItems = (name: string): KeyValue => {
  const path = (key: string) => join(nodeDataFolder(), name, encodeURIComponent(key))
  let writing: Promise<unknown> = Promise.resolve()
  return {
    getItem: key =>
      readFile(path(key), 'utf8').catch(error => {
        if (error.code === 'ENOENT') return null
        throw error
      }),
    // Write one after another, so that the later of two simultaneous changes wins.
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
  // An interrupted write must not destroy the old text.
  await writeFile(`${file}~`, text, { mode: 0o600 })
  await rename(`${file}~`, file)
}
