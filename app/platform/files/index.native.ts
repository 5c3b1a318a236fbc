/*
 * Implements file access with Expo, whose paths are already addresses, so `uri` returns them
 * unchanged. Sizes, checksums and request bodies go through `existing`, which throws if the file
 * is missing, while `exists` and `delete` use `look`, which recognizes folders too.
 */
import { Directory, File, Paths } from 'expo-file-system'
import type { Files } from './types'

/**
 * Without its final slash, the address can be joined to names with a single one.
 */
const documents = Paths.document.uri.replace(/\/$/, '')

export const files = {
  documents,
  library: `${documents}/library`,
  temporary: Paths.cache.uri.replace(/\/$/, ''),

  createFolder: async path => new Directory(path).create({ intermediates: true, idempotent: true }),
  list: async folder => new Directory(folder).list().map(entry => entry.name),
  exists: async path => look(path).exists,
  size: async path => existing(path).size,
  md5: async path => existing(path).md5!,

  readText: path => new File(path).text(),
  readBytes: path => new File(path).bytes(),
  write: async (path, content) => new File(path).write(content),
  append: async (path, content) => new File(path).write(content, { append: true }),

  openBody: async parts =>
    new ReadableStream({
      // Adds the parts in their order. If a file is missing, the error makes the stream fail
      // instead of ending it early.
      async start(controller) {
        for (const part of parts) {
          const isText = typeof part === 'string'
          controller.enqueue(
            isText ? new TextEncoder().encode(part) : await existing(part.path).bytes(),
          )
        }
        controller.close()
      },
    }),
  openWritable: async path => {
    const file = new File(path)
    // Empties an existing file first, so that no old bytes remain after shorter new content.
    file.create({ overwrite: true })
    return file.writableStream()
  },

  move: (from, to) => new File(from).move(new File(to), { overwrite: true }),
  copy: (from, to) => new File(from).copy(new File(to), { overwrite: true }),
  delete: async path => {
    // Expo has separate classes for files and folders, so the kind must be known before deleting.
    const { exists, isDirectory } = look(path)
    if (exists) (isDirectory ? new Directory(path) : new File(path)).delete()
  },

  uri: async path => path,
} satisfies Files

/** Looks up a path. Android rejects an address that contains a space, which `join` encodes. */
const look = (path: string) => Paths.info(Paths.join(path))

function existing(path: string) {
  const file = new File(path)
  if (!file.exists) throw new Error(`no file at ${path}`)
  return file
}
