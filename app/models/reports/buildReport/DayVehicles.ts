import { getLogger } from 'app/core/logging'
import type { DailyLogVehicle } from 'app/models/log/DailyLogParts'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { ReportVehicle } from '../DailyReport'

/** Consecutive events in the same truck. */
interface Segment {
  vehicle: DailyLogVehicle
  minTime: number
  maxTime: number
}

const logger = getLogger('app.models.reports.buildReport')

/** The trucks of a day, last one first. A truck is listed again if the driver returned to it. */
export class DayVehicles {
  /** Newest first. */
  private readonly segments: Segment[] = []
  /** The position of each event's truck in the list, starting with 1, by the event's number. */
  private readonly orders = new Map<number | null, number>()

  constructor(log: DailyLog, events: readonly ELDEvent[], logs: readonly DailyLog[]) {
    const uses = events
      .flatMap(event => {
        const vehicle = log.getVehicleByInstanceId(event.vehicleInstanceId)
        return vehicle ? [{ event, vehicle, time: event.eventDateTime.epochMilliseconds }] : []
      })
      .sort((a, b) => b.time - a.time)
    const isIncomplete = uses.some(({ vehicle }) => !isKnown(vehicle))
    const usesByModule = isIncomplete ? indexByModule(logs) : new Map<string | null, ModuleUse[]>()
    for (const { event, vehicle, time } of uses) {
      this.add(isKnown(vehicle) ? vehicle : this.guess(event, vehicle, time, usesByModule), time)
      this.orders.set(event.sequenceNo, Math.max(1, this.segments.length))
    }
  }

  /** The trucks as the report lists them. */
  get list() {
    return this.segments.map(
      ({ vehicle }) =>
        new ReportVehicle({
          powerUnitNumber: vehicle.vehiclePowerUnitNumber,
          vin: vehicle.vehicleVin,
        }),
    )
  }

  /** Returns the position of the truck in which the event was recorded. */
  getOrder(event: ELDEvent) {
    return this.orders.get(event.sequenceNo)
  }

  /** Returns the truck under which the event is listed. */
  getVehicle(event: ELDEvent) {
    const order = this.getOrder(event)
    return order === undefined ? undefined : this.segments[order - 1]?.vehicle
  }

  /** Returns the position of the truck that was used closest to the time of the event. */
  findNearest({ eventDateTime, eventType }: ELDEvent) {
    if (this.segments.length === 0) {
      logger.debug(`no vehicles found, but have event type ${eventType}`)
      return undefined
    }
    const order = this.findIndexAt(eventDateTime.epochMilliseconds) + 1
    const { vehicleVin, vehiclePowerUnitNumber } = this.segments[order - 1].vehicle
    logger.debug(
      `found suitable vehicle at index ${order}, with vin=${vehicleVin} cmv=${vehiclePowerUnitNumber}`,
    )
    return order
  }

  private findIndexAt(time: number) {
    const later = this.segments.findLastIndex(({ maxTime }) => maxTime >= time)
    if (later < 0) return 0
    const earlier = this.segments[later + 1]
    const distance = this.segments[later].minTime - time
    return earlier && distance > time - earlier.maxTime ? later + 1 : later
  }

  private add(vehicle: DailyLogVehicle | undefined, time: number) {
    const last = this.segments.at(-1)
    if (!vehicle) return
    if (last && isSame(last.vehicle, vehicle)) last.minTime = time
    else this.segments.push({ vehicle, minTime: time, maxTime: time })
  }

  /**
   * Finds the truck for an entry that lacks its VIN or number: the one in which the same module was
   * at the time. If the entry has a number, trucks with another number don't count. The file can do
   * without the VIN.
   */
  private guess(
    { sequenceNo }: ELDEvent,
    vehicle: DailyLogVehicle,
    time: number,
    usesByModule: ReadonlyMap<string | null, readonly ModuleUse[]>,
  ) {
    const { loggerRemoteId, loggerDisplayName, vehiclePowerUnitNumber: number } = vehicle
    const uses = usesByModule.get(loggerRemoteId) ?? []
    const possible = uses.filter(use => !number || use.vehicle.vehiclePowerUnitNumber === number)
    const found = findNearestUse(possible, time)
    logger.debug(
      `got a vehicle instance with missing vin or cmv (eldEvent ${sequenceNo}), ${
        found
          ? `assigned to cmv ${found.vehiclePowerUnitNumber} by matching logger`
          : 'no other vehicles found for logger'
      } ${loggerDisplayName}`,
    )
    return found ?? (number ? vehicle : this.segments.at(-1)?.vehicle)
  }
}

interface ModuleUse {
  vehicle: DailyLogVehicle
  time: number
}

/**
 * Returns when each module was connected to or disconnected from a known truck, by the module's ID.
 */
function indexByModule(logs: readonly DailyLog[]) {
  const index = new Map<string | null, ModuleUse[]>()
  for (const vehicle of logs.flatMap(log => log.vehicles).filter(isKnown)) {
    const uses = index.get(vehicle.loggerRemoteId) ?? []
    index.set(vehicle.loggerRemoteId, uses)
    for (const time of [vehicle.connectionStartTime, vehicle.connectionEndTime]) {
      if (time) uses.push({ vehicle, time: time.epochMilliseconds })
    }
  }
  for (const uses of index.values()) uses.sort((a, b) => a.time - b.time)
  return index
}

/**
 * Returns the vehicle that was used closest to a time. If two are equally close, the earlier one
 * counts.
 */
function findNearestUse(uses: readonly ModuleUse[], time: number) {
  const distance = (use: ModuleUse) => Math.abs(use.time - time)
  return uses.reduce<ModuleUse | null>(
    (best, use) => (best && distance(best) <= distance(use) ? best : use),
    null,
  )?.vehicle
}

const isKnown = ({ vehicleVin, vehiclePowerUnitNumber }: DailyLogVehicle) =>
  Boolean(vehicleVin && vehiclePowerUnitNumber)

const isSame = (a: DailyLogVehicle, b: DailyLogVehicle) =>
  a.vehiclePowerUnitNumber === b.vehiclePowerUnitNumber && a.vehicleVin === b.vehicleVin
