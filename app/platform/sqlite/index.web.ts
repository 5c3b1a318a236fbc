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
} satisfies Sqlite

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
