import { readFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import type { BundledFiles } from './types'

const folder = resolve(import.meta.dirname, '../../../assets')

/** A name may also be a whole path. */
export const bundledFiles = {
  read: name => readFile(resolve(folder, name)),
} satisfies BundledFiles
