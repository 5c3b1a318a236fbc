import { Model, mapTable, Types } from '../RecordBase'

/** What the phone remembers about an ELD module. */
export interface DeviceInfo {
  lastVehicleVin?: string | null
  lastVehicleCmv?: string | null
  /** When the phone last checked for new firmware, as ISO 8601 text. `fwInfo` is what it found. */
  lastUpdateCheck?: string | null
  fwInfo?: readonly unknown[]
  isNewDevice?: boolean
  /** How far the module's clock was behind the phone's when it was last connected. */
  clockLagMs?: number
  /**
   * When the driver last chose to continue personal conveyance after an engine start, as ISO 8601
   * text.
   */
  conveyanceContinuedAt?: string
}

/**
 * An ELD module, with its live state while the phone finds it or is connected to it. The module
 * numbers its records: the `SeqNo` fields count up within the generation of the `SeqGen` fields.
 */
export class Device extends mapTable({
  name: 'Device',
  tableName: 'device',
  fields: {
    id: Types.ID(),
    remoteId: Types.STR({ backendName: 'id' }),
    version: Types.INT(),
    isDirty: Types.BOOL(),
    carrierId: Types.INT(),
    productName: Types.STR({ backendName: 'product_name' }),
    serialNumber: Types.STR({ backendName: 'serial_number' }),
    displayName: Types.STR({ backendName: 'display_name' }),
    deviceInfo: Types.OBJECT<DeviceInfo>(),
    /** The latest record read from the module. */
    lastSyncedSeqGen: Types.INT(),
    lastSyncedSeqNo: Types.INT(),
    /** The latest record that was converted to log events. */
    lastProcessedSeqGen: Types.INT(),
    lastProcessedSeqNo: Types.INT(),
    lastUploadedSeqGen: Types.INT(),
    lastUploadedSeqNo: Types.INT(),
    currentSeqGen: Types.INT(),

    channelId: Types.TRANSIENT<string>(),
    rssi: Types.TRANSIENT<number>(),
    vin: Types.TRANSIENT<string>(),
    engineConnected: Types.TRANSIENT<boolean>(),
    firmwareVersion: Types.TRANSIENT<string>(),
    connectedAt: Types.TRANSIENT<Temporal.Instant>(),
    syncProgress: Types.TRANSIENT<{ progress: number; total: number }>(),
  },
}) {
  static objFromBackend(data: object) {
    return Model.valuesFromBackend(data, Device)
  }
  static fromBackend(data: object) {
    return new Device(Device.objFromBackend(data))
  }

  /** Identifies the module on every phone, unlike `id`. */
  get uid() {
    return `${this.productName} ${this.serialNumber}`
  }
}
