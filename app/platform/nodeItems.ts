import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { KeyValue } from './keyValue/types'
import { nodeDataFolder } from './nodeDataFolder'

/** One file an item, which only this user of the machine can read. */
export const nodeItems = (name: string): KeyValue => {
  const folder = () => join(nodeDataFolder(), name)
  const path = (key: string) => join(folder(), encodeURIComponent(key))
  return {
    getItem: key =>
      readFile(path(key), 'utf8').catch(error => {
        if (error.code === 'ENOENT') return null
        throw error
      }),
    setItem: async (key, text) => {
      await mkdir(folder(), { recursive: true, mode: 0o700 })
      // A write cut short must not take the old text with it.
      await writeFile(`${path(key)}~`, text, { mode: 0o600 })
      await rename(`${path(key)}~`, path(key))
    },
    removeItem: key => rm(path(key), { force: true }),
  }
}
