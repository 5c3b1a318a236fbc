/*
 * Runs the steps for connecting a module, from the driver's pick until recording starts. The
 * driver's actions dispatch to the store and set flags in the local state. When the stored module,
 * the vehicle or that state changes, a layout effect compares the connection with the previous one
 * through findNextSteps, keeps the state it returns, and starts recording or loads the vehicle.
 * Management mode starts with the screen and ends when it closes.
 */
import {
  connectEldDevice,
  connectEldDeviceIfNotNew,
  setConnectEldError,
} from 'app/actions/connectEld'
import {
  activateForVehicle,
  disconnect,
  disconnectIfConnected,
  finishManagementMode,
  removeAutoConnectDevice,
  startManagementMode,
} from 'app/actions/device'
import { loadVehicle, setCmvPowerUnitNumber, setVehicle, syncVehicle } from 'app/actions/vehicle'
import { setSelectedVehicle } from 'app/actions/vehicleSearch'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { Device } from 'app/models/ModelRegistry'
import { BleEldError } from 'app/models/vehicle/BleEldError'
import { markAsTyped } from 'app/models/vehicle/VIN'
import type { AsyncAction } from 'app/types'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useLayoutEffect, useRef, useState } from 'react'
import type { VehicleValues } from './AddVehicleInfo'
import {
  type ConnectFlow,
  type Connection,
  findNextSteps,
  initialConnectFlow,
  startConnectFlow,
} from './nextSteps'

const logger = getLogger('app.ui.screens.dashboard.ConnectELD')

/** Holds the state of the flow for connecting a module, and provides the driver's actions. */
export function useConnectFlow() {
  const dispatch = useAppDispatch()
  const module = useAppSelector(state => state.device.connectedTo)
  const vehicle = useAppSelector(state => state.vehicle)
  const isRecording = useAppSelector(state => state.device.isStreaming)
  // If the phone closed the screen before the driver had entered the truck, continue to ask for it.
  const [connectFlow, setConnectFlow] = useState(() => startConnectFlow({ module, vehicle }))
  // Merges into the latest state, not the rendered one, because some actions call this after an
  // await.
  const change = (changes: Partial<ConnectFlow>) =>
    setConnectFlow(latest => ({ ...latest, ...changes }))

  useLayoutEffect(() => {
    dispatch(startManagementMode())
    // Do this however the screen closes. Otherwise, the phone would never reconnect saved modules.
    return () => {
      dispatch(finishManagementMode()).catch(error =>
        logger.warn(`cannot keep the module, error=${describeError(error)}`),
      )
    }
  }, [dispatch])

  // While nothing is recorded, the first comparison starts without a vehicle. A known vehicle then
  // counts as newly known, so recording starts at once or as soon as a module is there.
  const before = useRef<Connection>({ module, vehicle: isRecording ? vehicle : null })
  useLayoutEffect(() => {
    const now = { module, vehicle }
    const next = findNextSteps(before.current, now, connectFlow)
    logVehicleChange(before.current, now)
    // Has to be updated on each run. Setting the state below can run this effect again, and a
    // vehicle that still looked newly known would be activated twice.
    before.current = now
    if (connectFlow.picked && !next.connectFlow.picked)
      logger.debug(`Connected to a device with vin ${module?.vin || '---'}`)
    // findNextSteps returns the same object if nothing is left to change, so React stops here
    // instead of running the effect forever.
    setConnectFlow(next.connectFlow)

    // Failures are only logged, so the returned promise resolves anyway. Loading therefore also
    // becomes complete after a failure, and the flow doesn't wait for the vehicle any longer.
    const run = (action: AsyncAction) =>
      dispatch(action).catch(error => logger.warn(`cannot go on, error=${describeError(error)}`))
    if (next.activates) void run(activateForVehicle())
    if (next.loadsVehicle)
      void run(loadVehicle(module!.vin, true)).then(() =>
        setConnectFlow(latest => ({ ...latest, loading: 'complete' })),
      )
  }, [dispatch, module, vehicle, connectFlow])

  // After losing the connection, the phone reconnects until the driver does something here.
  const takeOver = () => dispatch(startManagementMode())

  const leave = async (device: Device) => {
    takeOver()
    // Don't do this at the end: by then, the driver may have picked another module.
    change({ picked: null, asksForVehicle: false, waitsToActivate: false })
    await dispatch(disconnect(device))
    await dispatch(removeAutoConnectDevice(device))
  }

  return {
    state: connectFlow,
    pick: async (device: Device) => {
      takeOver()
      dispatch(setConnectEldError(BleEldError.NoError))
      // Replaces the whole state, so that consent or answers given for an earlier module don't
      // apply to this one.
      setConnectFlow({ ...initialConnectFlow, picked: device, asksForVehicle: true })
      await dispatch(connectEldDeviceIfNotNew(device))
    },
    leave,
    confirmNew: async () => {
      takeOver()
      change({ agreesToRegister: true })
      if (connectFlow.picked) await dispatch(connectEldDevice(connectFlow.picked))
    },
    forgetPicked: () => change({ picked: null, asksForVehicle: false }),
    continueWithoutEngine: () => change({ continuesWithoutEngine: true }),
    cancelVehicle: async () => {
      takeOver()
      dispatch(setSelectedVehicle(null))
      await dispatch(disconnectIfConnected())
      change({ asksForVehicle: false })
      if (connectFlow.picked) await dispatch(removeAutoConnectDevice(connectFlow.picked))
    },
    // Needs a connected module if no VIN was typed. The number is set after loading and before
    // syncing, so that it belongs to the loaded vehicle. If a step fails, the selected vehicle is
    // kept and the caller gets the error.
    submitVehicle: async ({ vinInput, cmvPowerUnitNumber }: VehicleValues) => {
      // After a failure, the driver may change the number. A loaded vehicle would keep its old one.
      dispatch(setVehicle(null))
      const vin = vinInput ? markAsTyped(vinInput) : module!.vin
      logger.debug(`loading vin: ${vin}`)
      await dispatch(loadVehicle(vin, true))
      logger.debug(`setting cmv power unit number to ${cmvPowerUnitNumber}`)
      dispatch(setCmvPowerUnitNumber(cmvPowerUnitNumber ?? ''))
      await dispatch(syncVehicle())
      dispatch(setSelectedVehicle(null))
    },
  }
}

function logVehicleChange({ vehicle: old }: Connection, { vehicle }: Connection) {
  // A first or a removed vehicle isn't logged, only a change from one to another.
  if (!old || !vehicle) return
  const { vin, cmvPowerUnitNumber } = vehicle
  if (old.vin === vin && old.cmvPowerUnitNumber === cmvPowerUnitNumber) return
  logger.debug('Current vehicle has changed.')
  logger.debug(
    `Now has valid vehicle with vin ${vin || '---'} power unit number ${cmvPowerUnitNumber || '---'}`,
  )
}
