import {
  SET_FOUND_VEHICLES,
  SET_SELECTED_VEHICLE,
  SET_VEHICLE_SEARCH_BUSY_FLAG,
} from 'app/actions/vehicleSearch/types'
import { createReducer, on } from 'app/core/store'
import type { Vehicle } from 'app/models/ModelRegistry'

export interface VehicleSearchState {
  isRequestingVehicleSearch: boolean
  /** The results of the latest search, in the order in which they are shown. */
  foundVehicles: readonly Vehicle[]
  /** The vehicle that the driver has confirmed. */
  selectedVehicle: Vehicle | null
}

export const vehicleSearchWizardReducer = createReducer<VehicleSearchState>(
  [
    on(SET_VEHICLE_SEARCH_BUSY_FLAG, (state, { busy }) => ({
      ...state,
      isRequestingVehicleSearch: busy,
    })),
    on(SET_FOUND_VEHICLES, (state, { vehicleList }) => ({ ...state, foundVehicles: vehicleList })),
    on(SET_SELECTED_VEHICLE, (state, { vehicle }) => ({ ...state, selectedVehicle: vehicle })),
  ],
  {
    isRequestingVehicleSearch: false,
    foundVehicles: [],
    selectedVehicle: null,
  },
)
