import { backupDatabaseAsync, deleteDatabaseAsync, openDatabaseAsync } from 'expo-sqlite'
import { expoSqlite } from './expo'
import type { Sqlite } from './types'

export const sqlite = {
  async open(name) {
    await waitForOtherPages()
    return expoSqlite.open(name).catch(reloadIfLocked)
  },
  async openCopy(contents) {
    await waitForOtherPages()
    return expoSqlite.openCopy(contents)
  },

  // Only opening a file shows whether it is missing or empty. That would only matter if the page
  // had closed while `rename` was copying.
  exists: async (_name: string) => true,

  /**
   * Copies the pages of the file, including damaged ones. A file without a readable header isn't
   * kept.
   */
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

// Safari keeps a page in memory after the driver has left it. The page's database worker would keep
// the files locked, so no other page could start. So end the worker, and reload the page if the
// driver returns to it. `expo-sqlite` doesn't export its worker, so this applies to all workers.
window.Worker = class extends Worker {
  constructor(...options: ConstructorParameters<typeof Worker>) {
    super(...options)
    addEventListener('pagehide', () => this.terminate())
  }
}
addEventListener('pageshow', ({ persisted }) => persisted && location.reload())

/**
 * Reloads the page if the database files are still locked. On a busy machine, the previous page's
 * worker may end some time after its page, and `expo-sqlite` can't try again in the same page.
 */
function reloadIfLocked(error: unknown): Promise<never> {
  if (!String(error).includes('NoModificationAllowedError')) throw error
  setTimeout(() => location.reload(), 500)
  return new Promise(() => {})
}

/**
 * Opens a database for this page only. Otherwise, a write-ahead log would need shared memory, which
 * doesn't exist here.
 */
async function openAlone(name: string) {
  const database = await openDatabaseAsync(name)
  await database.execAsync('PRAGMA locking_mode=EXCLUSIVE')
  return database
}

let turn: Promise<void> | undefined

// Only one page can hold the database files, and a page that tries too early stays broken. So a
// second page waits here until the first one is closed. The lock is only released when the page
// closes.
function waitForOtherPages() {
  turn ??= new Promise((resolve, reject) => {
    // A page that is being closed still holds the lock for a moment.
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
