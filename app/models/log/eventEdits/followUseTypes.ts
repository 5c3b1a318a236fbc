import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import {
  type DutyStatus,
  DutyStatusEventTypes,
  EventSources,
} from 'app/models/log/dailyLogConstants'
import { getDutyStatusCode, mapDutyStatus } from 'app/models/log/dailyLogUtils'
import { EventCode } from 'app/models/log/eldEventCodes'
import { isClose } from './dayRules'
import type { ListedEvent } from './EventEdit'

const { DutyStatusChange, UseTypeChange } = DutyStatusEventTypes

const logger = getLogger('app.models.log.eventEdits')

/**
 * Adjusts the use types that follow an edit at the time `from`. The next yard move or personal
 * conveyance must still start on the duty status that it was recorded with, so an event with that
 * status is inserted right before it. Use types that no longer end anything are removed.
 *
 * `status` is the duty status that was in force after `from` before the edit. If it is null, the
 * next use type shows it.
 */
export function followUseTypes(
  events: readonly ListedEvent[],
  from: Temporal.Instant,
  status: DutyStatus | null,
  token: number,
) {
  const removed: ListedEvent[] = []
  const later = events.filter(({ time }) => isBefore(from, time))
  for (const [index, event] of later.entries()) {
    const next = later.at(index + 1)
    const isReplaced = next?.eventType === DutyStatusChange && isClose(event, next)
    if (event.eventType !== UseTypeChange || isReplaced) break
    status ??= mapDutyStatus(event.eventCodes.status)
    if (event.dutyStatus !== status) {
      return { removed, inserted: [createLeadIn(event, status, token)] }
    }
    removed.push(event)
  }
  return { removed, inserted: [] }
}

function createLeadIn(use: ListedEvent, dutyStatus: DutyStatus, token: number): ListedEvent {
  const time = use.time.subtract({ milliseconds: 100 })
  logger.debug(
    `Creating log event with duty status ${dutyStatus} at ${time} to maintain YM/PC on next event.`,
  )
  return {
    token,
    time,
    dutyStatus,
    eventCodes: { type: EventCode.UseTypeChange.Normal, status: getDutyStatusCode(dutyStatus) },
    eventType: DutyStatusChange,
    eventSource: EventSources.Driver,
    location: use.location,
    notes: '',
    vehicleInstanceId: use.vehicleInstanceId,
    latitude: use.latitude,
    longitude: use.longitude,
    dxSinceLastFix: use.dxSinceLastFix,
    tripVehicleMiles: use.tripVehicleMiles,
    tripEngineHours: use.tripEngineHours,
  }
}
