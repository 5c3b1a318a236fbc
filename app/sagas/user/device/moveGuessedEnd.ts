import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { getIndicatorsAt } from 'app/actions/eld/eventValues'
import { findGuessedEnd } from 'app/models/log/storedRecords'
import { toTenths } from 'app/models/vehicle/readings'
import type { Findings } from './retrace'

/** The drive that another phone has begun ends only where the module's first record saw the vehicle. */
export function moveGuessedEnd(
  updater: DailyLogUpdater,
  { walk: { firstEnd }, getPlace }: Findings,
  vehicle: Parameters<typeof findGuessedEnd>[2],
) {
  const guess = firstEnd && findGuessedEnd(updater.dailyLogs, firstEnd, vehicle)
  if (!guess) return
  const { eventDateTime: time, totalVehicleMiles, totalEngineHours } = firstEnd
  const log = updater.getOrCreateDailyLogForTime(time)
  updater.deleteEldEvent(updater.getDateForTime(guess.eventDateTime), guess.sequenceNo!)
  updater.addEldEvent(
    log.date,
    firstEnd.clone({
      isUnidentified: false,
      vehicleInstanceId: guess.vehicleInstanceId,
      // The trip has gone on as well.
      tripVehicleMiles: add(guess.tripVehicleMiles, totalVehicleMiles, guess.totalVehicleMiles),
      tripEngineHours: toTenths(
        add(guess.tripEngineHours, totalEngineHours, guess.totalEngineHours),
      ),
      locationDescription: getPlace(firstEnd),
      ...getIndicatorsAt(log, time),
    }),
  )
}

const add = (trip: number | null, total: number | null, former: number | null) =>
  trip === null || total === null || former === null ? null : trip + total - former
