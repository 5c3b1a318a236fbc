/*
 * Implements file access with handles from the browser's private storage. Paths are resolved here:
 * `openFolder` walks from the root name by name, `openFile` opens the last name in its folder, and
 * `readFile` supplies the content for the reading methods. Methods that write pass `create`, which
 * creates a missing file but not its folder.
 */
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex } from '@noble/hashes/utils.js'
import type { Files } from './types'

/** The browser's own file system for this site, which the user can't see. */
export const files = {
  documents: '/documents',
  library: '/library',
  temporary: '/temporary',

  createFolder: async path => {
    await openFolder(path, true)
  },
  list: async path => {
    const names: string[] = []
    for await (const name of (await openFolder(path)).keys()) names.push(name)
    return names
  },
  exists: async path => {
    try {
      await openFile(path)
      return true
    } catch (error) {
      // A missing parent folder gives this error too.
      if (isNamed(error, 'NotFoundError')) return false
      // The path leads to a folder, which also counts as existing.
      if (isNamed(error, 'TypeMismatchError')) return true
      throw error
    }
  },
  size: async path => (await readFile(path)).size,
  md5: async path => bytesToHex(md5(await readBytes(path))),

  readText: async path => (await readFile(path)).text(),
  readBytes,
  write,
  // A writable starts out empty and at position 0, so the old data must be kept explicitly and the
  // position given. If the file has 120 bytes, the new content starts at byte 120.
  append: async (path, content) => {
    const handle = await openFile(path, true)
    const { size } = await handle.getFile()
    const writable = await handle.createWritable({ keepExistingData: true })
    await writable.write({ type: 'write', position: size, data: content })
    await writable.close()
  },

  // The browser reads the files while it is sending them.
  openBody: async parts =>
    new Blob(
      await Promise.all(parts.map(part => (typeof part === 'string' ? part : readFile(part.path)))),
    ),
  openWritable: async path => (await openFile(path, true)).createWritable(),

  move: async (from, to) => {
    const [folder, name] = split(to)
    // Every browser has `move`, but TypeScript's types don't include it yet.
    const handle = (await openFile(from)) as FileSystemFileHandle & {
      move(folder: FileSystemDirectoryHandle, name: string): Promise<void>
    }
    await handle.move(await openFolder(folder), name)
  },
  copy: async (from, to) => write(to, await readFile(from)),
  delete: async path => {
    const [folder, name] = split(path)
    try {
      await (await openFolder(folder)).removeEntry(name, { recursive: true })
    } catch (error) {
      // The file, or a folder above it, is already gone, which is the desired result.
      if (!isNamed(error, 'NotFoundError')) throw error
    }
  },

  // The address refers to this page's memory and stops working when the page is closed.
  uri: async path => URL.createObjectURL(await readFile(path)),
} satisfies Files

async function openFolder(path: string, create = false) {
  let folder = await navigator.storage.getDirectory()
  // Filtering drops the empty name before the first slash. "/library/maps" opens "library" and
  // then "maps", and an empty path gives the root.
  for (const name of path.split('/').filter(Boolean))
    folder = await folder.getDirectoryHandle(name, { create })
  return folder
}

async function openFile(path: string, create = false) {
  const [folder, name] = split(path)
  return (await openFolder(folder)).getFileHandle(name, { create })
}

/**
 * The browser replaces the file's content only at `close`, so a write that fails before then
 * leaves the old content in place.
 */
async function write(path: string, content: FileSystemWriteChunkType) {
  const writable = await (await openFile(path, true)).createWritable()
  await writable.write(content)
  await writable.close()
}

async function readBytes(path: string) {
  return new Uint8Array(await (await readFile(path)).arrayBuffer())
}

const readFile = async (path: string) => (await openFile(path)).getFile()

/**
 * "/library/a.txt" gives "/library" and "a.txt". "/a.txt" gives an empty folder path, which
 * `openFolder` takes as the root.
 */
const split = (path: string) => {
  const slash = path.lastIndexOf('/')
  return [path.slice(0, slash), path.slice(slash + 1)] as const
}

const isNamed = (error: unknown, name: string) =>
  error instanceof DOMException && error.name === name
