import { getLogger } from 'app/core/logging'
import { call, getServices, mapInSlices } from 'app/core/tasks'
import { isDate } from 'app/core/time/days'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { sortLogs } from 'app/models/log/dailyLogUtils'
import { LogDate } from 'app/models/log/LogDate'
import { DailyLog } from 'app/models/ModelRegistry'

/** What the back-end has of a day. */
export interface ReceivedDay {
  date: string
  /** As much of its log as can be read. */
  log: DailyLog | null
  /** Whether that is all there is. */
  isWhole: boolean
}

const logger = getLogger('app.sagas.user.sync.resources')

/** Oldest first. One log that can't be read must not keep the others from the driver. */
export function* readDays(payloads: readonly { date?: unknown }[]) {
  const { getState } = yield* getServices()
  const { carrier, user } = getState()
  const dated = payloads.filter(({ date }) => isDate(date))
  const read = yield* call(mapInSlices, dated, DailyLog.partFromBackend)
  const days = read.map(({ record, damaged }, index): ReceivedDay => {
    const date = dated[index].date as string
    const isWhole = record !== null && damaged.length === 0
    if (!isWhole) logger.error(`the daily log of date=${date} makes no sense, unusable=${damaged}`)
    return { date, log: record?.clone({ userId: user!.id }) ?? null, isWhole }
  })
  // Without its day, a log could be that of any which didn't come.
  const missing = dated.length < payloads.length ? LogDate.latest(MaxDaysToSync, carrier!) : []
  for (const date of missing) {
    if (!days.some(day => day.date === date)) days.push({ date, log: null, isWhole: false })
  }
  return sortLogs(days)
}

/** The last event that the back-end is known to have by them. */
export const getLastKnownNo = (days: readonly ReceivedDay[]) =>
  DailyLog.getMaxSequenceNo(days.flatMap(({ log }) => log ?? []))
