import type { RawData } from 'app/models/ModelRegistry'
import { RawDataType } from 'app/models/vehicle/RawData'
import { getRawDataByTime } from 'app/services/localStorage/rawData'
import type { AsyncAction } from 'app/types'

type EngineRecord = Pick<RawData, (typeof fields)[number]>

const fields = ['type', 'time', 'engineRunning', 'odometer', 'engineHours'] as const
const windowMinutes = 15
const longestPauseMs = 11 * 60_000

/** Returns the first record of the engine run that the given record belongs to. */
export const findEngineStartRecord =
  (deviceId: number, from: EngineRecord): AsyncAction<EngineRecord> =>
  async ({ db }) => {
    let first = from
    // Read in small steps, because reading a whole day at once would block other queries.
    for (let end = from.time!; ; end = end.subtract({ minutes: windowMinutes })) {
      const start = end.subtract({ minutes: windowMinutes })
      const records = await db.dispatch(
        getRawDataByTime(deviceId, start, end, null, true).onlyFields(...fields),
      )
      if (records.length === 0) return first
      for (const record of records) {
        const { type, time, engineRunning } = record
        const pauseMs = first.time!.epochMilliseconds - time!.epochMilliseconds
        if (pauseMs >= longestPauseMs) return first
        // Modules report an odometer of 0 until they hear from the engine.
        const earlier = { ...record, odometer: record.odometer || first.odometer }
        if (type === RawDataType.EngineOn) return earlier
        if (type === RawDataType.Missing || type === RawDataType.GPSLoss) continue
        if (engineRunning === false) return first
        first = earlier
      }
    }
  }
