import { listen } from 'app/core/Emitter'
import { positioning } from 'app/platform/positioning'
import type { DeviceManager } from '../eld/DeviceManager'
import type { WatchTruck } from './TruckLocator'

/** After this long without a record, the simulated truck is gone. */
const simulationMs = 10_000

/** Uses the phone's position as the truck's, or that of a simulated truck if one is connected. */
export function createTruckWatch(devices: DeviceManager): WatchTruck {
  let simulatedAt = 0
  const isSimulated = () => Date.now() - simulatedAt < simulationMs
  return ({ onPosition, onError, isExact }) => {
    const endWatch = positioning.watch({
      onPosition: position => !isSimulated() && onPosition(position),
      onError: error => !isSimulated() && onError(error),
      isExact,
    })
    const simulator = devices.getChannel('sim')
    const endSimulation =
      simulator &&
      listen(simulator, 'newStreamedRecord', ({ record: { gpsLat, gpsLon } }) => {
        simulatedAt = Date.now()
        onPosition({ latitude: gpsLat ?? 0, longitude: gpsLon ?? 0 })
      })
    return () => {
      endWatch()
      endSimulation?.()
    }
  }
}
