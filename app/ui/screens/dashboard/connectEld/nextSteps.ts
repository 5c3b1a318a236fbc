import type { Device, Vehicle } from 'app/models/ModelRegistry'

/** The connected module and its vehicle, as they are in the store. */
export interface Connection {
  module: Device | null
  vehicle: Vehicle | null
}

/** The state of the flow for connecting a module, since the screen was opened. */
export interface ConnectFlow {
  /** The module that the driver picked, until it is connected and receives data from the engine. */
  picked: Device | null
  /** True if the driver agrees to register the picked module for the carrier. */
  agreesToRegister: boolean
  /** True if the driver has to enter the picked module's vehicle, unless it is already known. */
  asksForVehicle: boolean
  /** True if the driver continues with a module that receives no data from the engine. */
  continuesWithoutEngine: boolean
  /** True if the vehicle is known, but recording waits for a module. */
  waitsToActivate: boolean
  /** The state of loading the vehicle whose VIN the module reports. Null before it starts. */
  loading: 'pending' | 'complete' | null
}

export const initialConnectFlow: ConnectFlow = {
  picked: null,
  agreesToRegister: false,
  asksForVehicle: false,
  continuesWithoutEngine: false,
  waitsToActivate: false,
  loading: null,
}

/** Returns true if the vehicle has a number and is stored. Nothing is recorded for others. */
export const isKnown = (vehicle: Vehicle | null) =>
  !!vehicle?.cmvPowerUnitNumber && vehicle.id !== null

/**
 * Returns the state of the flow when the screen opens. Asks for the truck if the driver hadn't
 * entered it before the phone closed the screen.
 */
export const startConnectFlow = ({ module, vehicle }: Connection): ConnectFlow =>
  module && !isKnown(vehicle)
    ? { ...initialConnectFlow, picked: module, asksForVehicle: true }
    : initialConnectFlow

/** Returns true if the picked module reports a VIN whose vehicle hasn't been loaded yet. */
export const needsVehicle = ({ module, vehicle }: Connection, { picked, loading }: ConnectFlow) =>
  hearsEngine(module, picked) && !!module?.vin && !vehicle && loading !== 'complete'

/**
 * Returns true if the picked module receives data from the engine. Another module may be connected
 * until the picked one is.
 */
const hearsEngine = (module: Device | null, picked: Device | null) =>
  !!module?.engineConnected && module.uid === picked?.uid

interface Steps {
  connectFlow: ConnectFlow
  /** True to start recording what the truck does. */
  activates: boolean
  loadsVehicle: boolean
}

/** Decides what to do after the module or the vehicle has changed. */
export function findNextSteps(
  before: Connection,
  now: Connection,
  connectFlow: ConnectFlow,
): Steps {
  const { module, vehicle } = now
  const isNewlyKnown = isKnown(vehicle) && !isKnown(before.vehicle)
  const activates =
    module !== null && (isNewlyKnown || (connectFlow.waitsToActivate && module.id !== null))
  const waitsToActivate = !activates && (isNewlyKnown || connectFlow.waitsToActivate)
  const next =
    waitsToActivate === connectFlow.waitsToActivate
      ? connectFlow
      : { ...connectFlow, waitsToActivate }

  if (needsVehicle(now, connectFlow)) {
    const loadsVehicle = connectFlow.loading === null
    return {
      connectFlow: loadsVehicle ? { ...next, loading: 'pending' } : next,
      activates,
      loadsVehicle,
    }
  }
  return {
    connectFlow: hearsEngine(module, connectFlow.picked)
      ? { ...next, picked: null, loading: null }
      : next,
    activates,
    loadsVehicle: false,
  }
}
