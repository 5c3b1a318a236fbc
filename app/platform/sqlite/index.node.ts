/*
 * Gives Node access to SQLite files, and refuses to open one that is already open here or in
 * another running process. `open` claims the path with a `.pid` file and an entry in `openPaths`,
 * and closing the connection gives up both. `openCopy` works on its own file in a new temporary
 * folder, so it needs no claim.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import sqlite3, { type Database } from 'node-sqlite3-wasm'
import { nodeDataFolder, temporaryFolder } from '../nodeDataFolder'
import type { Sqlite, SqliteConnection, SqliteRow } from './types'

/** A name can also be a complete path. */
export const sqlite = {
  async open(name) {
    const path = pathOf(name)
    mkdirSync(dirname(path), { recursive: true })
    claim(path)
    return connect(new sqlite3.Database(path), () => {
      openPaths.delete(path)
      rmSync(`${path}.pid`, { force: true })
    })
  },

  async openCopy(contents) {
    const folder = mkdtempSync(join(temporaryFolder(), 'copy-'))
    const path = join(folder, 'copy.db')
    writeFileSync(path, contents)
    const database = new sqlite3.Database(path)
    // Otherwise, each read would lock the file again.
    database.exec('PRAGMA locking_mode=EXCLUSIVE')
    return connect(database, () => rmSync(folder, { recursive: true }))
  },

  exists: async name => existsSync(pathOf(name)),

  async rename(name, newName) {
    const [from, to] = [name, newName].map(pathOf)
    // Delete this first, or SQLite would treat it as the write-ahead log of the renamed file.
    rmSync(`${to}-wal`, { force: true })
    renameSync(from, to)
    // The log can hold changes that aren't in the main file yet, so it has to move along.
    if (existsSync(`${from}-wal`)) renameSync(`${from}-wal`, `${to}-wal`)
  },

  locate(name) {
    const path = pathOf(name)
    removeLock(path)
    return path
  },

  askToKeepFiles: async () => true,
} satisfies Sqlite

/**
 * The name "main.db" ends up in the `databases` folder, while "/tmp/main.db" stays as it is,
 * because `resolve` starts over at an absolute path.
 */
const pathOf = (name: string) => resolve(nodeDataFolder(), 'databases', name)

const openPaths = new Set<string>()

function connect(database: Database, onClose: () => void): SqliteConnection {
  return {
    async prepare(sql) {
      const statement = database.prepare(sql)
      return {
        async run(values) {
          const { changes, lastInsertRowid } = statement.run(values)
          return { changes, lastInsertRowId: Number(lastInsertRowid) }
        },
        all: async values => statement.all(values) as SqliteRow[],
        finalize: async () => statement.finalize(),
      }
    },
    isInTransaction: async () => database.inTransaction,
    async close() {
      database.close()
      // Comes last, because it gives up the claim or deletes the folder while the file must no
      // longer be in use.
      onClose()
    },
  }
}

function claim(path: string) {
  // Check this before removing the lock, which may belong to a process that is still running.
  if (openPaths.has(path) || isRunning(ownerOf(path))) throw new Error(`${path} is in use`)
  removeLock(path)
  writeFileSync(`${path}.pid`, `${process.pid}`)
  openPaths.add(path)
}

/**
 * Removes the lock that a killed process leaves behind. Otherwise, the file couldn't be opened
 * again.
 */
function removeLock(path: string) {
  rmSync(`${path}.lock`, { recursive: true, force: true })
}

function ownerOf(path: string) {
  try {
    return Number(readFileSync(`${path}.pid`, 'utf8'))
  } catch {
    // Without a readable `.pid` file there is no owner, and `isRunning` returns false for 0.
    return 0
  }
}

function isRunning(pid: number) {
  // A file with this process's own id doesn't block it, since `openPaths` already covers what is
  // open here.
  if (!pid || pid === process.pid) return false
  try {
    // Signal 0 doesn't disturb the process. It only tests whether it exists, and throws if it
    // doesn't.
    return process.kill(pid, 0)
  } catch {
    return false
  }
}
