/** What can be in the way of connecting an ELD module. */
export const BleEldError = {
  NoError: '',
  BleUnsupported: 'bleUnsupported',
  BleResetting: 'bleResetting',
  BleUnauthorized: 'bleUnauthorized',
  BleUnknown: 'bleUnknown',
  CarrierMismatch: 'carrierMismatch',
  ServerConnectionError: 'serverConnectionError',
  LocationError: 'locationError',
  DeviceScanError: 'deviceScanError',
  NoEngineConnectionError: 'noEngineConnectionError',
  ManualSetupRequiredError: 'manualSetupRequired',
  RejectedError: 'rejectedError',
  Default: 'default',
} as const

export type BleEldError = (typeof BleEldError)[keyof typeof BleEldError]

/** The kind of error that a state of the Bluetooth adapter is; those without one show the default. */
export const bleStateToError = (bleState: string) => `ble${bleState}`
