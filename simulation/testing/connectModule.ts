import { connectEldDevice } from 'app/actions/connectEld'
import { activateForVehicle, finishManagementMode, startManagementMode } from 'app/actions/device'
import { loadVehicle, setCmvPowerUnitNumber, syncVehicle } from 'app/actions/vehicle'
import type { ActionContext } from 'app/types'
import { passUntil } from './clock'
import { findModule } from './truck'

/**
 * For tests: the driver connects the module nearby for the first time, and the phone keeps it. The
 * VIN is for a truck that doesn't tell its own.
 */
export async function connectModule({ devices, dispatch }: ActionContext, typedVin?: string) {
  dispatch(startManagementMode())
  const found = await passUntil(findModule(devices))
  await passUntil(dispatch(connectEldDevice(found)))
  if (typedVin) await passUntil(dispatch(loadVehicle(`-${typedVin}`, true)))
  dispatch(setCmvPowerUnitNumber('T-1'))
  await passUntil(dispatch(syncVehicle()))
  await passUntil(dispatch(activateForVehicle()))
  await passUntil(dispatch(finishManagementMode()))
}
