export type AdapterState =
  | 'Unknown'
  | 'Resetting'
  | 'Unsupported'
  | 'Unauthorized'
  | 'PoweredOff'
  | 'PoweredOn'

/** The phone as a Bluetooth Low Energy central. */
export interface Bluetooth {
  /**
   * Reports the adapter's current state, and every change. Throws if the phone can't be a central.
   */
  listen(onState: (state: AdapterState) => void): void
  /**
   * Reports every advertisement nearby until `stopScan` or the next scan. An error ends the scan.
   * The first scan asks the driver for the permission, if the system requires one.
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
  /** The advertised name. */
  readonly name: string | null
  readonly serviceIds: readonly string[]
  /** Signal strength in dBm. */
  rssi: number | null
  /**
   * Connects, and resolves with the services found. Some phones never stop trying to reach a module
   * that has driven away, until `cancelConnection` is called. If `waits` is true, all phones keep
   * trying, and connect even in the background. A second call in the meantime fails, and ends the
   * first.
   */
  connect(waits?: boolean): Promise<readonly Service[]>
  readRssi(): Promise<number>
  /** Call the result to stop listening. */
  onDisconnected(listener: (error: Error | null) => void): () => void
  cancelConnection(): Promise<void>
}

/** All IDs are UUIDs in lowercase. */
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
  /** Passes on each notification. Call the result to stop this. */
  monitor(listener: (error: Error | null, value: Uint8Array) => void): () => void
}
