/**
 * Names the action type that `setVehicle` puts on its action.
 */
export const SET_VEHICLE = 'vehicle/SET'
