import { createReducer } from 'app/core/store'
import type { Vehicle } from 'app/models/ModelRegistry'

export interface VehicleSearchState {
  isVehicleSearchScreenMounted: boolean
  isRequestingVehicleSearch: boolean
  foundVehicles: readonly Vehicle[]
  selectedVehicle: Vehicle | null
}

export const vehicleSearchWizardReducer = createReducer<VehicleSearchState>(
  {},
  {
    isVehicleSearchScreenMounted: false,
    isRequestingVehicleSearch: false,
    foundVehicles: [],
    selectedVehicle: null,
  },
)
