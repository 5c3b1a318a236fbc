import { backupDatabaseAsync, deleteDatabaseAsync, openDatabaseAsync } from 'expo-sqlite'
import { expoSqlite } from './expo'
import type { Sqlite } from './types'

export const sqlite = {
  async open(name) {
    await waitForOtherPages()
    return expoSqlite.open(name)
  },
  async openCopy(contents) {
    await waitForOtherPages()
    return expoSqlite.openCopy(contents)
  },

  // Told from an empty file only by opening it, and a page would have to end within the copying.
  exists: async (_name: string) => true,

  /** By copying the pages, damaged ones too. A file without a readable header is not kept. */
  async rename(name, newName) {
    await deleteDatabaseAsync(newName)
    const sourceDatabase = await openAlone(name)
    const destDatabase = await openAlone(newName)
    await backupDatabaseAsync({ sourceDatabase, destDatabase }).catch(() => {})
    await sourceDatabase.closeAsync()
    await destDatabase.closeAsync()
    await deleteDatabaseAsync(name)
  },
  locate: name => name,
  askToKeepFiles: async () => (await navigator.storage?.persist?.()) ?? false,
} satisfies Sqlite

/** There is no shared memory, which a write-ahead log would need otherwise. */
async function openAlone(name: string) {
  const database = await openDatabaseAsync(name)
  await database.execAsync('PRAGMA locking_mode=EXCLUSIVE')
  return database
}

let turn: Promise<void> | undefined

// Only one page can hold the database files, and a page that tried too early stays broken. So a
// second page waits here until the first has gone; the lock is never given back.
function waitForOtherPages() {
  turn ??= new Promise((resolve, reject) => {
    // A page that is just being left holds the lock for a moment.
    const explaining = setTimeout(showReason, 500, true)
    const holdForever = () => {
      clearTimeout(explaining)
      showReason(false)
      resolve()
      return new Promise(() => {})
    }
    navigator.locks.request('appdata', holdForever).catch(reject)
  })
  return turn
}

function showReason(isShown: boolean) {
  const reason = document.getElementById('other-window')
  if (reason) reason.hidden = !isShown
}
