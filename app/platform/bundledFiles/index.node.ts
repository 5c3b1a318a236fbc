/*
 * Finds assets in the project's folder under Node.
 */
import { readFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { BundledFiles } from './types'

const folder = resolve(import.meta.dirname, '../../../assets')

/** A name can also be a complete path. */
export const bundledFiles = {
  // `resolve` drops the folder if the name is an absolute path.
  read: name => readFile(resolve(folder, name)),
  locate: async name => pathToFileURL(resolve(folder, name)).toString(),
} satisfies BundledFiles
