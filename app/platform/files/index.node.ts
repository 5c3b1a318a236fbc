/*
 * Implements file access with Node's modules, in three subfolders of the data folder. Paths are
 * ordinary system paths, and only `uri` turns them into addresses. Failures reach the caller as
 * rejections, except that `exists` turns them into false and `delete` accepts a missing path.
 */
import { createHash } from 'node:crypto'
import { createWriteStream, openAsBlob } from 'node:fs'
import * as fs from 'node:fs/promises'
import { join } from 'node:path'
import { Writable } from 'node:stream'
import { pathToFileURL } from 'node:url'
import { nodeDataFolder } from '../nodeDataFolder'
import type { Files } from './types'

export const files = {
  // The folders are getters, so the data folder is looked up at each use and not on import.
  get documents() {
    return join(nodeDataFolder(), 'documents')
  },
  get library() {
    return join(nodeDataFolder(), 'library')
  },
  get temporary() {
    return join(nodeDataFolder(), 'temporary')
  },

  createFolder: async path => {
    await fs.mkdir(path, { recursive: true })
  },
  list: folder => fs.readdir(folder),
  exists: path =>
    fs.access(path).then(
      () => true,
      () => false,
    ),
  size: async path => (await fs.stat(path)).size,
  md5: async path =>
    createHash('md5')
      .update(await fs.readFile(path))
      .digest('hex'),

  readText: path => fs.readFile(path, 'utf8'),
  // Copies Node's `Buffer` into a plain array that has its own memory.
  readBytes: async path => new Uint8Array(await fs.readFile(path)),
  write: (path, content) => fs.writeFile(path, content),
  append: (path, content) => fs.appendFile(path, content),

  // `openAsBlob` only refers to a file, so the file must stay unchanged until the body has been
  // read.
  openBody: async parts =>
    new Blob(
      await Promise.all(
        parts.map(part => (typeof part === 'string' ? part : openAsBlob(part.path))),
      ),
    ),
  openWritable: async path => Writable.toWeb(createWriteStream(path)),

  move: (from, to) => fs.rename(from, to),
  copy: (from, to) => fs.copyFile(from, to),
  delete: path => fs.rm(path, { recursive: true, force: true }),

  uri: async path => pathToFileURL(path).href,
} satisfies Files
