/*
 * Imitates Node's synchronous file functions with those of the host. Calls go through `ask`, where
 * failures need a Node error code. Open files exist only here, as numbers that stand for paths, so
 * each read or write names its path to the host again.
 */
import { host } from '../host'
import { Buffer, type Encoding } from './buffer'
import { join } from './path'
import { Blob } from './web'

type Content = Parameters<typeof host.write>[1]

/** Adds the error's code, with which the engine's message starts. */
function ask<T>(action: () => T) {
  try {
    return action()
  } catch (error) {
    const { message } = error as Error
    // A message that starts with "ENOENT" gives the code ENOENT, and one without such a start
    // gives undefined. The same error is thrown again, so its stack is kept.
    throw Object.assign(error as Error, { code: /^E[A-Z]+/.exec(message)?.[0] })
  }
}

export const existsSync = (path: string) => host.stat(path) !== null

export function statSync(path: string) {
  const found = host.stat(path)
  // The host's stat returns null instead of an error. Reading the same path makes the host throw
  // one with a message, from which `ask` takes the code.
  if (!found) return ask(() => host.read(path, null, undefined)) as never
  const { size, isFolder, mtimeMs } = found
  return { size, mtimeMs, isDirectory: () => isFolder, isFile: () => !isFolder }
}

export function readFileSync(path: string, options?: Encoding | { encoding?: Encoding }) {
  // The unused arguments are passed too, because the host would otherwise take those of an earlier
  // call.
  const bytes = Buffer.from(ask(() => host.read(path, null, undefined)))
  const encoding = typeof options === 'string' ? options : options?.encoding
  return encoding ? bytes.toString(encoding) : bytes
}

export const writeFileSync = (path: string, content: Content) =>
  ask(() => host.write(path, content, 'w'))
export const appendFileSync = (path: string, content: Content) =>
  ask(() => host.write(path, content, 'a'))

export const mkdirSync = (path: string) => void ask(() => host.mkdir(path))
export function mkdtempSync(prefix: string) {
  // Adds up to eight random digits and letters, after cutting off the leading "0." of the number.
  const path = `${prefix}${Math.random().toString(36).slice(2, 10)}`
  mkdirSync(path)
  return path
}

export function rmSync(path: string, { force = false } = {}) {
  // Without `force`, a missing path has to fail, and statSync throws the error for it.
  if (!force) statSync(path)
  ask(() => host.remove(path))
}
export const renameSync = (from: string, to: string) => ask(() => host.rename(from, to))
export const copyFileSync = (from: string, to: string) => ask(() => host.copy(from, to))

export function readdirSync(folder: string, { recursive = false, withFileTypes = false } = {}) {
  const names = ask(() => host.list(folder))
  // Names stay relative to the folder, with a parent before its content: `a`, then `a/b.txt`. With
  // file types, `name` holds this whole relative path.
  const all = recursive ? names.flatMap(name => [name, ...readInner(folder, name)]) : names
  return withFileTypes ? all.map(name => ({ name, ...statSync(join(folder, name)) })) : all
}

function readInner(folder: string, name: string): string[] {
  const path = join(folder, name)
  if (!statSync(path).isDirectory()) return []
  return (readdirSync(path, { recursive: true }) as string[]).map(inner => join(name, inner))
}

type Filter = (from: string, to: string) => boolean
/**
 * The filter is asked about the starting path too. Refusing a folder leaves out everything in it,
 * because the function returns before listing it. A folder is created before its content is
 * copied.
 */
export function cpSync(from: string, to: string, { filter }: { filter?: Filter } = {}) {
  if (filter && !filter(from, to)) return
  if (!statSync(from).isDirectory()) return copyFileSync(from, to)
  mkdirSync(to)
  for (const name of host.list(from)) cpSync(join(from, name), join(to, name), { filter })
}

const open = new Map<number, string>()
/**
 * Numbers 0 to 2 belong to the standard streams, so the first opened file gets 3.
 */
let lastFile = 2

export function openSync(path: string, mode = 'r') {
  // Opening for reading fails at once if the file is missing, and "w" creates or empties it. Other
  // modes only reserve a number here.
  if (mode === 'r') statSync(path)
  if (mode === 'w') writeFileSync(path, '')
  open.set(++lastFile, path)
  return lastFile
}
export const closeSync = (file: number) => void open.delete(file)

export function readSync(
  file: number,
  bytes: Uint8Array,
  offset: number,
  length: number,
  position: number | null,
) {
  // The host returns a new block of bytes, which is copied to the offset in the caller's array.
  // The count is what was really read, not the requested length.
  const found = new Uint8Array(host.read(open.get(file)!, position, length))
  bytes.set(found, offset)
  return found.length
}
/**
 * Mode "r+" writes into the existing file, where "w" would replace everything written before.
 */
export const writeSync = (
  file: number,
  bytes: Uint8Array,
  offset: number,
  length: number,
  position: number | null,
) => host.write(open.get(file)!, bytes.subarray(offset, offset + length), 'r+', position)

/**
 * The whole file is read now, so later changes to it don't show in the Blob.
 */
export const openAsBlob = async (path: string) => new Blob([readFileSync(path)])

export function createWriteStream(path: string) {
  writeFileSync(path, '')
  return { path }
}
