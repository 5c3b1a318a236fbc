/*
 * Collects up to two independent groups of values, the position and the truck. The truck's five
 * values come together or not at all: without a connected logger, even the vehicle's own ID and
 * odometer are left out.
 */
import type { ActiveForm, RequiredFieldValues } from 'app/models/forms/ActiveForm'
import type { State } from 'app/types'
import { getPosition } from '../tripWorkflow/formContext'

/**
 * Null means that the form doesn't require the group.
 */
type Requirements = { [Name in 'requiresLocation' | 'requiresVehicle']: ActiveForm[Name] | null }

/** Returns the values that the form requires, as far as they are known now. */
export function getRequiredFieldValues(
  state: State,
  { requiresLocation, requiresVehicle }: Requirements,
): RequiredFieldValues {
  const { device, vehicle } = state
  const logger = device.connectedTo
  return {
    ...(requiresLocation && getPosition(state)),
    ...(requiresVehicle &&
      logger &&
      vehicle && {
        loggerRemoteId: logger.remoteId,
        vehicleRemoteId: vehicle.remoteId,
        vehicleOdometer: vehicle.vehicleMiles,
        vehicleId: vehicle.id,
        loggerId: logger.id,
      }),
  }
}
