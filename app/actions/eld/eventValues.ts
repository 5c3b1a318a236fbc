import type { DailyLogUpdater, VehicleChoice } from 'app/actions/dailyLog'
import { pick } from 'app/core/pick'
import { KmToMiles } from 'app/core/units'
import { DutyStatusError } from 'app/models/log/DutyStatusError'
import { SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import {
  EventCode,
  EventRecordOrigin,
  EventRecordStatus,
  MalfunctionDiagnosticCode,
} from 'app/models/log/eldEventCodes'
import { type DailyLog, type ELDEvent, ELDEvents, type Vehicle } from 'app/models/ModelRegistry'
import type { EldState } from 'app/reducers/eld'
import { followLastChange, getChoiceTime } from './changeTime'

/** A status change requested by the driver, or by a task on the driver's behalf. */
export interface StatusChange {
  byDriver: boolean
  annotation: string | null
  manualLocation: string | null
  /** Null means now. */
  time: Temporal.Instant | null
  choice: VehicleChoice
}

/**
 * Returns the log for a change of the current status, and the values that all events of this change
 * share.
 */
export function beginChange(updater: DailyLogUpdater, change: StatusChange) {
  const { byDriver, annotation, manualLocation, time, choice } = change
  refuseWhileMoving(updater, byDriver)
  const wantedTime = time ?? getChoiceTime(updater.state)
  // If an automatic change has a time of its own, it is recorded at that time.
  const isForNow = byDriver || !time
  const eventDateTime = isForNow ? followLastChange(updater, wantedTime, byDriver) : wantedTime
  const log = updater.getOrCreateDailyLogForTime(eventDateTime)
  const values = {
    eventDateTime,
    eventRecordStatus: EventRecordStatus.Active,
    eventRecordOrigin: byDriver ? EventRecordOrigin.DriverEdit : EventRecordOrigin.Automatic,
    annotation,
    ...getIndicators(log),
    ...getChosenVehicleValues(updater, log, choice),
    ...getLocationValues(updater.state.eld, log, manualLocation),
  }
  return { log, values }
}

export function getIndicators(log: DailyLog) {
  return {
    malfunctionIndicatorStatus: log.malfunctionIndicator,
    diagnosticIndicatorStatus: log.diagnosticIndicator,
  }
}

export function getIndicatorsAt(log: DailyLog, time: Temporal.Instant) {
  return {
    malfunctionIndicatorStatus: log.getMalfunctionIndicatorAt(time),
    diagnosticIndicatorStatus: log.getDiagnosticIndicatorAt(time),
  }
}

/**
 * Returns the values that describe the truck and its location, for another event at the same time.
 */
export const repeatSituation = (event: ELDEvent) =>
  pick(event, [
    'vehicleInstanceId',
    ...ELDEvents.readingNames,
    'malfunctionIndicatorStatus',
    'diagnosticIndicatorStatus',
  ])

/** Position values for a location that was typed in. */
export const typedPosition = { latitude: 'M', longitude: 'M', dxSinceLastFix: 0 }

/** For a vehicle that was only selected, so there are no measured values. */
export const noReadings = {
  tripVehicleMiles: null,
  tripEngineHours: null,
  totalVehicleMiles: null,
  totalEngineHours: null,
}

/**
 * Returns the vehicle with its readings. Without a vehicle, returns the log's current one without
 * readings.
 */
export function getVehicleValues(vehicle: Vehicle | null, log: DailyLog) {
  return {
    vehicleInstanceId: vehicle?.instanceId ?? log.currentVehicleInstanceId,
    tripVehicleMiles: vehicle?.tripVehicleMiles ?? null,
    tripEngineHours: vehicle?.tripEngineHours ?? null,
    totalVehicleMiles: vehicle?.vehicleMiles ?? null,
    totalEngineHours: vehicle?.engineHours ?? null,
  }
}

export function getLocationValues(
  eld: EldState,
  log: DailyLog,
  manualLocation: string | null = null,
) {
  const { latitude, longitude, locationDescription } = manualLocation
    ? { latitude: 'M', longitude: 'M', locationDescription: manualLocation }
    : eld
  const isFailing = log.currentActiveMalfunctions.includes(
    MalfunctionDiagnosticCode.PositioningCompliance,
  )
  const hasPosition = latitude !== 'M' && latitude !== 'X'
  return {
    dxSinceLastFix: (eld.kmSinceLastFix ?? 0) * KmToMiles,
    latitude: hasPosition || !isFailing ? latitude : 'E',
    longitude: hasPosition || !isFailing ? longitude : 'E',
    locationDescription,
  }
}

/** Throws if the driver tries to end driving while the module reports that the truck is moving. */
function refuseWhileMoving({ today, state }: DailyLogUpdater, byDriver: boolean) {
  const { vehicle, device } = state
  const isDriving = today?.currentDutyStatus === EventCode.DutyStatusChange.Driving
  const isMoving = vehicle?.isInMotion && device.connectedTo && !device.isSyncing
  if (byDriver && isDriving && isMoving) throw new DutyStatusError(DutyStatusError.VehicleInMotion)
}

function getChosenVehicleValues(
  updater: DailyLogUpdater,
  log: DailyLog,
  { vehicleType, vehicle }: VehicleChoice,
) {
  const { Searched, DailyLog } = SelectedVehicleTypes
  if (vehicleType !== Searched && vehicleType !== DailyLog) {
    return getVehicleValues(updater.state.vehicle, log)
  }
  return {
    vehicleInstanceId: updater.getOrCreateVehicleInstanceId(log.date, vehicleType, vehicle),
    ...noReadings,
  }
}
