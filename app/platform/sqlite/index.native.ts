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
    // Delete this first, or SQLite would treat it as the write-ahead log of the renamed file.
    await files.delete(`${to}-wal`)
    await files.delete(to)
    await files.move(from, to)
    if (await files.exists(`${from}-wal`)) await files.move(`${from}-wal`, `${to}-wal`)
  },
  locate,
  askToKeepFiles: async () => true,
} satisfies Sqlite
