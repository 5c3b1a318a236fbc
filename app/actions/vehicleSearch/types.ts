/*
 * Declares the actions that report on a vehicle search: whether it is busy, what it found, and the
 * selected vehicle, or null for none.
 */
import { actionType } from 'app/core/store'
import type { Vehicle } from 'app/models/ModelRegistry'

export const SET_VEHICLE_SEARCH_BUSY_FLAG = actionType<{ busy: boolean }>(
  'vehicleSearch/SET_VEHICLE_SEARCH_BUSY_FLAG',
)
export const SET_FOUND_VEHICLES = actionType<{ vehicleList: readonly Vehicle[] }>(
  'vehicleSearch/SET_FOUND_VEHICLES',
)
export const SET_SELECTED_VEHICLE = actionType<{ vehicle: Vehicle | null }>(
  'vehicleSearch/SET_SELECTED_VEHICLE',
)
