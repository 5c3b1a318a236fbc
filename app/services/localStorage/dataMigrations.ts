import type { Transaction } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'

const logger = getLogger('app.services.localStorage.schema')

/** Sets the first date from which the current driver's logs are still synced. */
export async function fillMinDailyLogSyncDate(tx: Transaction) {
  const state = await tx.executeSql<{ value: string }>(
    'SELECT value FROM appState WHERE key=@key',
    ['currentUser'],
  )
  const currentUser = state.scalar('value')
  logger.debug(`current app user=${currentUser}`)
  const userId: number | null = JSON.parse(currentUser ?? 'null')
  if (userId === null) return

  const logs = await tx.executeSql<{ maxDate: string | null }>(
    'SELECT MAX(date) AS maxDate FROM dailyLog WHERE userId=@userId',
    [userId],
  )
  const { maxDate } = logs.one()
  const minDate = maxDate && Temporal.PlainDate.from(maxDate).subtract({ days: 13 }).toString()
  if (minDate) {
    logger.debug(
      `computed minDailyLogSyncDate=${minDate} from maxDate=${maxDate} for user=${userId}`,
    )
  } else {
    logger.warn(`could not compute a minDailyLogSyncDate for user=${userId}`)
  }
  await tx.executeSql('UPDATE user SET minDailyLogSyncDate=@minSyncDate WHERE id=@userId', [
    minDate,
    userId,
  ])
}

interface ProfileRow {
  id: number
  dirtyFields: string | null
  savedDevices: string | null
  exUs30MinuteBreak: number | null
  exUs24HourCycleReset: number | null
}

/** Marks fields that older releases never sent, because the backend may have other values. */
export async function markUnsentProfileFields(tx: Transaction) {
  const users = await tx.executeSql<ProfileRow>(
    `SELECT id, dirtyFields, savedDevices, exUs30MinuteBreak, exUs24HourCycleReset FROM user
    WHERE version IS NOT NULL AND (savedDevices = '[]' OR savedDevices IS NULL
      OR exUs30MinuteBreak = 0 OR exUs24HourCycleReset = 0)`,
  )
  for (const user of users) {
    const savedDevices: unknown[] = JSON.parse(user.savedDevices ?? '[]')
    const unsent = []
    if (!user.exUs30MinuteBreak) unsent.push('exUs30MinuteBreak')
    if (!user.exUs24HourCycleReset) unsent.push('exUs24HourCycleReset')
    if (savedDevices.length === 0) unsent.push('savedDevices')

    for (const field of unsent) {
      logger.info(`marking profile field=${field} dirty for user=${user.id}`)
    }
    const dirtyFields = new Set([...JSON.parse(user.dirtyFields ?? '[]'), ...unsent])
    await tx.executeSql('UPDATE user SET dirtyFields=@dirtyFields WHERE id=@id', [
      JSON.stringify([...dirtyFields]),
      user.id,
    ])
  }
}

/**
 * Marks the events that the backend has. For each driver, earlier releases only stored the last
 * event that was uploaded, with some exceptions. Events that were uploaded without the log of their
 * day are uploaded again, together with that log.
 */
export async function markSentLogEvents(tx: Transaction) {
  for (const { id } of await tx.executeSql<{ id: number }>('SELECT id FROM user')) {
    const sentNo = await readAppState(tx, `dailyLogsSync:${id}`)
    if (typeof sentNo !== 'number') continue
    await tx.executeSql(
      'UPDATE dailyLogEvent SET isSent = 1 WHERE userId = @id AND sequenceNo <= @sentNo',
      [id, sentNo],
    )
    // The days whose events were uploaded without their log, with the last event before these.
    const held = await readAppState(tx, `heldLogs:${id}`)
    for (const [date, firstNo] of Object.entries(held ?? {})) {
      await tx.executeSql(
        `UPDATE dailyLogEvent SET isSent = NULL
        WHERE userId = @id AND date = @date AND sequenceNo > @firstNo`,
        [id, date, Number(firstNo)],
      )
    }
    // The last event that the backend really had, if numbers were skipped after it.
    const knownNo = await readAppState(tx, `knownLogs:${id}`)
    if (typeof knownNo !== 'number') continue
    await tx.executeSql(
      `UPDATE dailyLog SET sourceSequenceNo = @sentNo
      WHERE userId = @id AND isIncomplete = 1 AND sourceSequenceNo = 0`,
      [sentNo, id],
    )
    await tx.executeSql('UPDATE appState SET value = @knownNo WHERE key = @key', [
      JSON.stringify(knownNo),
      `dailyLogsSync:${id}`,
    ])
  }
  await tx.executeSql("DELETE FROM appState WHERE key LIKE 'heldLogs:%' OR key LIKE 'knownLogs:%'")
}

async function readAppState(tx: Transaction, key: string): Promise<unknown> {
  const sql = 'SELECT value FROM appState WHERE key = @key'
  const state = await tx.executeSql<{ value: string }>(sql, [key])
  try {
    return JSON.parse(state.scalar('value') ?? 'null')
  } catch (error) {
    logger.error(`cannot read app state=${key}, error=${describeError(error)}`)
    return null
  }
}
