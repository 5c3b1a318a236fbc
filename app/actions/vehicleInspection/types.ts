import { actionType } from 'app/core/store'

export const UPDATE_WORKING_DVIR = actionType<{ DVIR: object }>(
  'vehicleInspection/UPDATE_WORKING_DVIR',
)
