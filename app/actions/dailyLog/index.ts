export type { DailyLogUpdater } from './DailyLogUpdater'
export { setLogs, vehicleAddedForCurrentSession } from './storeActions'
export { updateDailyLogs } from './updateDailyLogs'
export type { SelectedVehicle, VehicleChoice, VehicleType } from './vehicleChoice'
