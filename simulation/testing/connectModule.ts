import { connectEldDevice } from 'app/actions/connectEld'
import { activateForVehicle, finishManagementMode, startManagementMode } from 'app/actions/device'
import { loadVehicle, setCmvPowerUnitNumber, syncVehicle } from 'app/actions/vehicle'
import type { Device } from 'app/models/ModelRegistry'
import { markAsTyped } from 'app/models/vehicle/VIN'
import type { ActionContext } from 'app/types'
import { advanceTime, runTimersUntil } from './clock'
import { findModule } from './truck'

/**
 * Connects to the module nearby for the first time, so the phone remembers it. The VIN is for
 * trucks that don't report their own.
 */
export async function connectModule(phone: ActionContext, typedVin?: string) {
  phone.dispatch(startManagementMode())
  const found = await runTimersUntil(findModule(phone.devices))
  await connectFound(phone, found, 'T-1', typedVin)
}

/** Connects to the module of another truck nearby, whose serial number is "9". */
export async function changeTrucks(phone: ActionContext) {
  phone.dispatch(startManagementMode())
  await advanceTime({ seconds: 10 })
  const { foundDevices } = phone.getState().device
  const found = foundDevices.find(({ serialNumber }) => serialNumber === '9')
  await connectFound(phone, found!, 'T-2')
}

/** Connects to a module that has been found, and sets the number of its truck. */
export async function connectFound(
  { dispatch }: ActionContext,
  found: Device,
  truckNumber: string,
  typedVin?: string,
) {
  await runTimersUntil(dispatch(connectEldDevice(found)))
  if (typedVin) await runTimersUntil(dispatch(loadVehicle(markAsTyped(typedVin), true)))
  dispatch(setCmvPowerUnitNumber(truckNumber))
  await runTimersUntil(dispatch(syncVehicle()))
  await runTimersUntil(dispatch(activateForVehicle()))
  await runTimersUntil(dispatch(finishManagementMode()))
}
