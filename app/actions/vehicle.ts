/*
 * Builds the action that carries a vehicle, or null for none.
 */
import type { Vehicle } from 'app/models/ModelRegistry'
import { SET_VEHICLE } from './vehicleActionTypes'

export const setVehicle = (vehicle: Vehicle | null) => ({ type: SET_VEHICLE, vehicle })
