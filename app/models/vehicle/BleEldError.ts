/** The reasons why the phone can't connect to an ELD module. */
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

/** Returns the error for a state of the Bluetooth adapter. Unknown errors show the default text. */
export const bleStateToError = (bleState: string) => `ble${bleState}`
