import { cancelConnectEldDevice, setConnectEldError } from 'app/actions/connectEld'
import { Config } from 'app/core/Config'
import { PermissionStates } from 'app/models/profile/PermissionTypes'
import { BleEldError, bleStateToError } from 'app/models/vehicle/BleEldError'
import { ModalProxy } from 'app/ui/components/Modal'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Platform } from 'react-native'
import { AddVehicleInfo } from './AddVehicleInfo'
import { BluetoothDisabledModal, ConnectNewDeviceConfirmation, DeviceErrorModal } from './dialogs'
import { isKnown, lacksItsVehicle } from './nextSteps'
import type { useVisit } from './useVisit'

interface ConnectDialogProps {
  visit: ReturnType<typeof useVisit>
  /** Leaves the screen. */
  onLeave: () => unknown
  onVehicle: () => unknown
  /** Tells the driver when an action fails. */
  attempt: (action: () => unknown) => Promise<void>
}

/** What is in the way of a connection or has to be asked fills the screen, the gravest first. */
export function ConnectDialog(props: ConnectDialogProps) {
  const dialog = useDialog(props)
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
        // What the phone does then is told in its place.
        visible={isQuestion && !props.visit.state.agreesToRegister}
        aria-label="New ELD device"
      >
        {dialog}
      </ModalProxy>
    </>
  )
}

function useDialog({ visit, onLeave, onVehicle, attempt }: ConnectDialogProps) {
  const dispatch = useAppDispatch()
  const { picked, asksForVehicle, goesOnWithoutEngine } = visit.state
  const module = useAppSelector(state => state.device.connectedTo)
  const bleState = useAppSelector(state => state.device.bleState)
  const scanError = useAppSelector(state => state.device.bleDeviceScanError)
  const vehicle = useAppSelector(state => state.vehicle)
  const carrier = useAppSelector(state => state.carrier)
  const mayLocate = useAppSelector(state => state.permissions.location === PermissionStates.Granted)
  const { eldError, isNewEldDevice } = useAppSelector(state => state.wizard.connectEld) ?? none
  const selectedVehicle = useAppSelector(state => state.wizard.vehicleSearch?.selectedVehicle)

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
  if (bleState === 'PoweredOff') return <BluetoothDisabledModal onDismiss={onLeave} />
  // A developer's machine has simulated modules all the same.
  if (bleState !== 'PoweredOn' && !(Config.DEBUG && bleState === 'Unsupported'))
    return <DeviceErrorModal errorType={bleStateToError(bleState)} onDismiss={onLeave} />

  if (isNewEldDevice && picked)
    return (
      <ConnectNewDeviceConfirmation
        device={picked}
        carrierInfo={carrier}
        onConnect={() => attempt(visit.confirmNew)}
        onCancel={() => {
          visit.forgetPicked()
          dispatch(cancelConnectEldDevice())
        }}
      />
    )
  if (!module || lacksItsVehicle({ module, vehicle }, visit.state)) return null
  const cancel = () => attempt(visit.cancelVehicle)
  if (!module.engineConnected && !goesOnWithoutEngine)
    return (
      <DeviceErrorModal
        errorType={BleEldError.NoEngineConnectionError}
        onDismiss={cancel}
        onOverride={visit.goOnWithoutEngine}
      />
    )
  if (isKnown(vehicle) || !asksForVehicle) return null
  return (
    <AddVehicleInfo
      vin={(module.engineConnected && module.vin) || ''}
      selectedVehicle={selectedVehicle ?? null}
      onVehicle={onVehicle}
      onBack={cancel}
      onSubmit={values => attempt(() => visit.submitVehicle(values))}
    />
  )
}

/** Before the flow has its state. */
const none = {
  eldError: BleEldError.NoError,
  isNewEldDevice: false,
} as const
