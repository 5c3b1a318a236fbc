/*
 * Names the ways in which a game can go wrong, on the server's side and in a phone's stored files.
 * A harm takes effect when it is called and lasts until the function that it returns is called. A
 * damage works on the folder of a stopped app, which is why `LogPhone.restart` calls it between
 * the end and the next start. The callbacks for responses change the data in place and return
 * nothing.
 */
import type { BackendServer } from 'simulation/backend/BackendServer'
import { changeRows, damageTable } from 'simulation/testing/damage'
import {
  corruptLogs,
  corruptResponse,
  defer,
  loseResponse,
  refuse,
} from 'simulation/testing/faults'

const UPLOAD = 'update_daily_logs'
const DOWNLOAD = 'daily_logs('

/** Faults of the backend. Each function returns another one that repairs the fault. */
export const harms = {
  lostAnswers: server => loseResponse(server, 'query'),
  lostReceipts: server => loseResponse(server, UPLOAD),
  oneLostReceipt(server) {
    // Each call has its own flag. The first answer throws, later ones pass unchanged.
    let isLost = false
    return corruptResponse(server, UPLOAD, () => {
      if (isLost) return
      isLost = true
      throw new Error('the answer got lost')
    })
  },
  oddReceipts: server =>
    corruptResponse(server, UPLOAD, data => {
      for (const key in data) data[key] = 5
    }),
  refusedLogs: server => refuse(server, UPLOAD, 'InternalError'),
  // The remainder is between 0 and 11, so 30 gives 6.
  lateLogs: (server, value) => defer(server, UPLOAD, value % 12),
  staleLogs: server => refuse(server, UPLOAD, 'StaleOperation'),
  noLogs: server => refuse(server, DOWNLOAD, 'InternalError'),
  oneSpoiltLog: server => corruptLogs(server),
  twoSpoiltLogs: server => corruptLogs(server, 2),
  spoiltLogs: server => corruptLogs(server, 20),
  emptyLog: server =>
    corruptResponse(server, DOWNLOAD, ({ viewer }) => {
      // `slice(-1)` keeps at most the last node, and an answer without a viewer or logs is left
      // alone.
      for (const log of viewer?.daily_logs?.nodes.slice(-1) ?? []) log.payload = null
    }),
  emptyLogs: server =>
    corruptResponse(server, DOWNLOAD, ({ viewer }) => {
      for (const log of viewer?.daily_logs?.nodes ?? []) log.payload = log.date = null
    }),
} satisfies Record<string, (server: BackendServer, value: number) => () => void>

const change = (sql: string) => (folder: string) => changeRows(folder, sql)
/**
 * SQLite evaluates this when the damage happens, so it hits the newest day stored by then.
 */
const latest = 'WHERE date = (SELECT max(date) FROM dailyLog)'

/** Damage to the logs that a phone has stored in the folder. */
export const damages = {
  lostNumber: change("DELETE FROM appState WHERE key LIKE 'dailyLogsSync:%'"),
  brokenNumber: change("UPDATE appState SET value = '{x' WHERE key LIKE 'dailyLogsSync:%'"),
  brokenEvents: change(`UPDATE dailyLog SET eldEvents = '[{' ${latest}`),
  brokenLogNumber: change(`UPDATE dailyLog SET sourceSequenceNo = 'x' ${latest}`),
  /** A row never disappears alone, so damage a table, too. SQLite notices that. */
  async lostLog(folder) {
    await changeRows(folder, `DELETE FROM dailyLog ${latest}`)
    await damageTable(folder, 'carrier')
  },
  lostLogs: folder => damageTable(folder, 'dailyLog'),
} satisfies Record<string, (folder: string) => Promise<void>>
