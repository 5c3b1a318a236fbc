import { Emitter } from 'app/core/Emitter'
import type { Service } from 'app/platform/bluetooth/types'
import type { AdaptorChannel, AdaptorEvents, DeviceAdaptor, PeripheralHandle } from '../../types'

/** Reads the module XT6300, which has no messages but a characteristic for each value. */
export class XirgoAdaptor extends Emitter<AdaptorEvents> implements DeviceAdaptor {
  readonly productName = 'XT6300'
  readonly firmwareVersion = 'n/a'
  readonly displayFwVersion = 'not available'
  readonly isSyncing = false
  readonly canRetrievePastSeqGens = false
  vin = ''
  engineConnected: boolean | null = null
  engineRunning: boolean | null = null

  private constructor(
    readonly obj: PeripheralHandle,
    readonly channel: AdaptorChannel,
    readonly serialNumber: string,
  ) {
    super()
  }

  /** Null for a peripheral of another kind. */
  static identify(_peripheral: PeripheralHandle, _channel: AdaptorChannel): XirgoAdaptor | null {
    return null
  }

  get displayName() {
    return `${this.productName} ${this.serialNumber}`
  }
  get channelId() {
    return this.obj.id ?? null
  }
  get rssi() {
    return this.obj.rssi
  }

  async configureDevice(_services: readonly Service[]) {}
  async closeDevice() {}
  beginSync() {}
}
