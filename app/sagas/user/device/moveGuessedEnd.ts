import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { getIndicatorsAt } from 'app/actions/eld/eventValues'
import { pick } from 'app/core/pick'
import { hasRecordedDrivingAt } from 'app/models/log/dailyLogUtils'
import { findGuessedEnd } from 'app/models/log/storedRecords'
import { toTenths } from 'app/models/vehicle/readings'
import type { Findings } from './retrace'

/**
 * Corrects the end of a drive that another phone started. That end was a guess, and the module's
 * first record shows that the truck kept driving until then.
 */
export function moveGuessedEnd(
  updater: DailyLogUpdater,
  { walk: { firstEnd }, getPlace }: Findings,
  vehicle: Parameters<typeof findGuessedEnd>[2],
) {
  const guess = firstEnd && findGuessedEnd(updater.dailyLogs, firstEnd, vehicle)
  if (!guess) return
  const { eventDateTime: time, totalVehicleMiles, totalEngineHours } = firstEnd
  updater.deleteEldEvent(updater.getDateForTime(guess.eventDateTime), guess.sequenceNo!)
  const log = updater.getOrCreateDailyLogForTime(time)
  // If the driver has entered a status by then, even driving, the drive lasts until that status.
  if (!hasRecordedDrivingAt(updater.dailyLogs, time)) return
  updater.addEldEvent(
    log.date,
    firstEnd.clone({
      // The driver may have corrected these.
      ...pick(guess, ['eventCode', 'eventRecordOrigin', 'annotation']),
      isUnidentified: false,
      vehicleInstanceId: guess.vehicleInstanceId,
      // The trip continued until then, too.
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
