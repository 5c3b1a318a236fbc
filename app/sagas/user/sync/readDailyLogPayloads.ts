import { getLogger } from 'app/core/logging'
import { call, getServices, mapInSlices } from 'app/core/tasks'
import { sortLogs } from 'app/models/log/dailyLogUtils'
import { DailyLog } from 'app/models/ModelRegistry'

export interface ReceivedLogs {
  /** Oldest first. */
  logs: readonly DailyLog[]
  /** What can be read of logs that make no sense as a whole. */
  parts: readonly DailyLog[]
  /** There are others, of which not even the day can be read. */
  hasUnknown: boolean
}

const logger = getLogger('app.sagas.user.sync.resources')

/** One log that can't be read must not keep the others from the driver. */
export function* readDailyLogPayloads(payloads: readonly object[]) {
  const { getState } = yield* getServices()
  const userId = getState().user!.id
  const read = yield* call(mapInSlices, payloads, DailyLog.partFromBackend)
  const logs: DailyLog[] = []
  const parts: DailyLog[] = []
  for (const { record, damaged } of read) {
    if (damaged.length > 0) {
      logger.error(`the daily log of date=${record?.date} makes no sense, unusable=${damaged}`)
    }
    if (record) (damaged.length > 0 ? parts : logs).push(record.clone({ userId }))
  }
  const hasUnknown = read.some(({ record }) => !record)
  const received: ReceivedLogs = { logs: sortLogs(logs), parts, hasUnknown }
  return received
}
