import { File, type FileHandle } from 'expo-file-system'
import { defaultDatabaseDirectory } from 'expo-sqlite'
import { files } from '../files'
import { expoSqlite } from './expo'
import type { Sqlite } from './types'

const locate = (name: string) => `${defaultDatabaseDirectory}/${name}`
const toUri = (name: string) => `file://${locate(name)}`

export const sqlite = {
  ...expoSqlite,
  exists: name => files.exists(toUri(name)),
  async rename(name, newName) {
    const [from, to] = [name, newName].map(toUri)
    // First of all, or SQLite would take it for that of the renamed file.
    await files.delete(`${to}-wal`)
    await files.delete(to)
    await files.move(from, to)
    if (await files.exists(`${from}-wal`)) await files.move(`${from}-wal`, `${to}-wal`)
  },
  locate,

  async readBytes(name, offset, length) {
    const file = new File(toUri(name))
    return file.exists ? use(file, offset, handle => handle.readBytes(length)) : new Uint8Array()
  },
  async writeBytes(name, offset, bytes) {
    const file = new File(toUri(name))
    if (!file.exists) file.create()
    use(file, offset, handle => handle.writeBytes(bytes))
  },
  askToKeepFiles: async () => true,
} satisfies Sqlite

function use<T>(file: File, offset: number, action: (handle: FileHandle) => T) {
  const handle = file.open()
  try {
    handle.offset = offset
    return action(handle)
  } finally {
    handle.close()
  }
}
