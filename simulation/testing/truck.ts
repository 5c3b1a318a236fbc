import { listen } from 'app/core/Emitter'
import type { Device } from 'app/models/ModelRegistry'
import { SimChannel } from 'app/services/eld/channels/SimChannel'
import { DeviceManager } from 'app/services/eld/DeviceManager'
import { connectTo } from 'simulation/truck/connectTo'
import type { PtModule } from 'simulation/truck/PtModule'
import { Simulator } from 'simulation/truck/Simulator'

/** Creates the `devices` of a phone that is near these modules. */
export function createDevices(...modules: PtModule[]) {
  const devices = new DeviceManager()
  devices.addChannel('sim', new SimChannel(connectTo(new Simulator(modules))))
  return devices
}

/** Waits until the phone has found a module. */
export function findModule(devices: DeviceManager) {
  return new Promise<Device>(resolve => {
    const stop = listen(devices, 'foundDevice', device => {
      stop()
      resolve(device)
    })
    devices.beginEnumeration()
  })
}
