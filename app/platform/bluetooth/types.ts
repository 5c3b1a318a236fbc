export type AdapterState =
  | 'Unknown'
  | 'Resetting'
  | 'Unsupported'
  | 'Unauthorized'
  | 'PoweredOff'
  | 'PoweredOn'

/** The phone as a Bluetooth Low Energy central. */
export interface Bluetooth {
  /** Tells the adapter's state, the present one too. Throws where the phone has no central. */
  listen(onState: (state: AdapterState) => void): void
  /**
   * Reports every advertisement around until `stopScan` or the next scan; an error ends it. The first
   * scan asks the driver for the permission, where the system wants one.
   */
  scan(listener: ScanListener): void
  stopScan(): void
}

export interface ScanListener {
  onFound(peripheral: Peripheral): void
  onError(error: Error): void
}

export interface Peripheral {
  readonly id: string
  /** As advertised. */
  readonly name: string | null
  readonly serviceIds: readonly string[]
  /** The strength of the signal, in dBm. */
  rssi: number | null
  /**
   * Ends with the services found. Some phones try for ever to reach a module that has driven off;
   * `cancelConnection` ends that, too. All do it if told to wait, and then link the module in the
   * background, too. A second connect meanwhile fails, and ends the first.
   */
  connect(waits?: boolean): Promise<readonly Service[]>
  readRssi(): Promise<number>
  /** The result ends it. */
  onDisconnected(listener: (error: Error | null) => void): () => void
  cancelConnection(): Promise<void>
}

/** All ids are UUIDs in lower case. */
export interface Service {
  readonly id: string
  readonly characteristics: readonly Characteristic[]
}

export interface Characteristic {
  readonly id: string
  readonly isWritableWithResponse: boolean
  readonly isWritableWithoutResponse: boolean
  read(): Promise<Uint8Array>
  write(value: Uint8Array, withResponse: boolean): Promise<void>
  /** Passes on each notification. The result ends it. */
  monitor(listener: (error: Error | null, value: Uint8Array) => void): () => void
}
