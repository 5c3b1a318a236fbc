/*
 * Chooses at most one dialog for the state of the connection and decides how it is presented.
 * useDialog reads the store and the flow's state and returns an element or null; ConnectDialog
 * then routes that element to one of two modals by its component type. The checks run in order:
 * connection error, scan error, Bluetooth state, the question about a new module, missing engine
 * data, and last the vehicle form. An early return hides everything below it, so moving a check
 * changes what the driver sees first.
 */
import { cancelConnectEldDevice, setConnectEldError } from 'app/actions/connectEld'
import { mayUseLocation } from 'app/actions/permissions'
import { Config } from 'app/core/Config'
import { BleEldError, bleStateToError } from 'app/models/vehicle/BleEldError'
import { ModalProxy } from 'app/ui/components/Modal'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Platform } from 'react-native'
import { AddVehicleInfo } from './AddVehicleInfo'
import { BluetoothDisabledModal, ConnectNewDeviceConfirmation, DeviceErrorModal } from './dialogs'
import { isKnown, needsVehicle } from './nextSteps'
import type { useConnectFlow } from './useConnectFlow'

interface ConnectDialogProps {
  connectFlow: ReturnType<typeof useConnectFlow>
  /** Leaves the screen. */
  onLeave: () => unknown
  onVehicle: () => unknown
  /** Runs the action, and shows the driver an error if it fails. */
  attempt: (action: () => unknown) => Promise<void>
}

/**
 * Shows the most serious problem with the connection, or the next question about it. Everything
 * except the question about a new module fills the screen.
 */
export function ConnectDialog(props: ConnectDialogProps) {
  const dialog = useDialog(props)
  // Compares the element's component, so useDialog has to return the question directly. Wrapped in
  // a fragment, it would land in the full-screen modal.
  const isQuestion = dialog?.type === ConnectNewDeviceConfirmation
  return (
    <>
      <ModalProxy
        rank="screen"
        animation="fade"
        fullScreen
        visible={dialog !== null && !isQuestion}
      >
        {dialog}
      </ModalProxy>
      <ModalProxy
        // Once the driver has agreed, the phone shows its progress instead.
        visible={isQuestion && !props.connectFlow.state.agreesToRegister}
        aria-label="New ELD device"
      >
        {dialog}
      </ModalProxy>
    </>
  )
}

function useDialog({ connectFlow, onLeave, onVehicle, attempt }: ConnectDialogProps) {
  const dispatch = useAppDispatch()
  const { picked, asksForVehicle, continuesWithoutEngine } = connectFlow.state
  const module = useAppSelector(state => state.device.connectedTo)
  const bleState = useAppSelector(state => state.device.bleState)
  const scanError = useAppSelector(state => state.device.bleDeviceScanError)
  const vehicle = useAppSelector(state => state.vehicle)
  const carrier = useAppSelector(state => state.carrier)
  const mayLocate = useAppSelector(mayUseLocation)
  const { eldError, isNewEldDevice } = useAppSelector(state => state.wizard.connectEld) ?? none
  const selectedVehicle = useAppSelector(state => state.wizard.vehicleSearch?.selectedVehicle)

  // NoError has to be falsy, because dismissing stores that value to close the dialog. The driver
  // stays on the screen here, whereas dismissing a scan or Bluetooth error leaves it.
  if (eldError)
    return (
      <DeviceErrorModal
        errorType={eldError}
        onDismiss={() => dispatch(setConnectEldError(BleEldError.NoError))}
      />
    )
  if (scanError)
    return Platform.OS === 'android' && !mayLocate ? (
      <DeviceErrorModal errorType={BleEldError.LocationError} onDismiss={onLeave} />
    ) : (
      <DeviceErrorModal
        errorType={BleEldError.DeviceScanError}
        additionalErrorText={`\n(${scanError.message})`}
        onDismiss={onLeave}
      />
    )
  // Has to come before the general test below, which PoweredOff would also match. The driver would
  // then get a plain error instead of the steps for turning Bluetooth on.
  if (bleState === 'PoweredOff') return <BluetoothDisabledModal onDismiss={onLeave} />
  // In debug builds, there are simulated modules even without Bluetooth.
  if (bleState !== 'PoweredOn' && !(Config.DEBUG && bleState === 'Unsupported'))
    return <DeviceErrorModal errorType={bleStateToError(bleState)} onDismiss={onLeave} />

  // The store says that the module is new, while the flow holds which one was picked. Both are
  // needed, because the question names the module.
  if (isNewEldDevice && picked)
    return (
      <ConnectNewDeviceConfirmation
        device={picked}
        carrierInfo={carrier}
        onConnect={() => attempt(connectFlow.confirmNew)}
        onCancel={() => {
          connectFlow.forgetPicked()
          dispatch(cancelConnectEldDevice())
        }}
      />
    )
  // Nothing is asked while the vehicle is still needed from elsewhere. From here on, module is not
  // null.
  if (!module || needsVehicle({ module, vehicle }, connectFlow.state)) return null
  const cancel = () => attempt(connectFlow.cancelVehicle)
  // Comes before the vehicle form, which takes the VIN only from a module with engine data. If the
  // driver continues anyway, the form opens with an empty VIN.
  if (!module.engineConnected && !continuesWithoutEngine)
    return (
      <DeviceErrorModal
        errorType={BleEldError.NoEngineConnectionError}
        onDismiss={cancel}
        onOverride={connectFlow.continueWithoutEngine}
      />
    )
  if (isKnown(vehicle) || !asksForVehicle) return null
  return (
    <AddVehicleInfo
      vin={(module.engineConnected && module.vin) || ''}
      selectedVehicle={selectedVehicle ?? null}
      onVehicle={onVehicle}
      onBack={cancel}
      onSubmit={values => attempt(() => connectFlow.submitVehicle(values))}
    />
  )
}

/** Used until the flow's state is in the store. */
const none = {
  eldError: BleEldError.NoError,
  isNewEldDevice: false,
} as const
