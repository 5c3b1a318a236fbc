import { connectEldDevice } from 'app/actions/connectEld'
import { activateForVehicle, finishManagementMode, startManagementMode } from 'app/actions/device'
import { loadVehicle, setCmvPowerUnitNumber, syncVehicle } from 'app/actions/vehicle'
import type { Device } from 'app/models/ModelRegistry'
import { markAsTyped } from 'app/models/vehicle/VIN'
import type { ActionContext } from 'app/types'
import { passUntil } from './clock'
import { findModule } from './truck'

/**
 * For tests: the driver connects the module nearby for the first time, and the phone keeps it. The
 * VIN is for a truck that doesn't tell its own.
 */
export async function connectModule(phone: ActionContext, typedVin?: string) {
  phone.dispatch(startManagementMode())
  const found = await passUntil(findModule(phone.devices))
  await connectFound(phone, found, 'T-1', typedVin)
}

/** The second half of it, for a module that was found and the number of its truck. */
export async function connectFound(
  { dispatch }: ActionContext,
  found: Device,
  truckNumber: string,
  typedVin?: string,
) {
  await passUntil(dispatch(connectEldDevice(found)))
  if (typedVin) await passUntil(dispatch(loadVehicle(markAsTyped(typedVin), true)))
  dispatch(setCmvPowerUnitNumber(truckNumber))
  await passUntil(dispatch(syncVehicle()))
  await passUntil(dispatch(activateForVehicle()))
  await passUntil(dispatch(finishManagementMode()))
}
