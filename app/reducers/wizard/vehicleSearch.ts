import {
  SET_FOUND_VEHICLES,
  SET_SELECTED_VEHICLE,
  SET_VEHICLE_SEARCH_BUSY_FLAG,
} from 'app/actions/vehicleSearch/types'
import { createReducer, on } from 'app/core/store'
import type { Vehicle } from 'app/models/ModelRegistry'

export interface VehicleSearchState {
  isRequestingVehicleSearch: boolean
  /** What the last search found, in the order in which it is shown. */
  foundVehicles: readonly Vehicle[]
  /** What the driver confirmed. */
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
