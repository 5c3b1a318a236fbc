import type { Device, Vehicle } from 'app/models/ModelRegistry'

/** What the store knows of the connection. */
export interface Connection {
  module: Device | null
  vehicle: Vehicle | null
}

/** What the driver has done since the screen was opened. */
export interface Visit {
  /** The module picked, until it is connected and hears the engine. */
  picked: Device | null
  /** The driver lets the module picked be registered for the carrier. */
  agreesToRegister: boolean
  /** A new vehicle needs a power unit number for the module picked. */
  asksForVehicle: boolean
  /** The driver goes on with a module that doesn't hear the engine. */
  goesOnWithoutEngine: boolean
  /** The vehicle is known, but no module is connected yet. */
  waitsToActivate: boolean
  /** Of the vehicle whose VIN the module tells. */
  loading: 'pending' | 'complete' | null
}

export const firstVisit: Visit = {
  picked: null,
  agreesToRegister: false,
  asksForVehicle: false,
  goesOnWithoutEngine: false,
  waitsToActivate: false,
  loading: null,
}

/** Nothing is recorded for a vehicle without a number, or one that isn't stored yet. */
export const isKnown = (vehicle: Vehicle | null) =>
  !!vehicle?.cmvPowerUnitNumber && vehicle.id !== null

/**
 * The phone may have thrown the screen away before its driver had said which truck the module is in.
 */
export const beginVisit = ({ module, vehicle }: Connection): Visit =>
  module && !isKnown(vehicle) ? { ...firstVisit, picked: module, asksForVehicle: true } : firstVisit

/** The module picked tells a VIN whose vehicle has yet to be loaded. */
export const lacksItsVehicle = ({ module, vehicle }: Connection, { picked, loading }: Visit) =>
  hearsEngine(module, picked) && !!module?.vin && !vehicle && loading !== 'complete'

/** Until the module picked is connected, another one may be. */
const hearsEngine = (module: Device | null, picked: Device | null) =>
  !!module?.engineConnected && module.uid === picked?.uid

interface Steps {
  visit: Visit
  /** Begin to record what the truck does. */
  activates: boolean
  loadsVehicle: boolean
}

/** What has to follow a change of module or vehicle. */
export function findNextSteps(before: Connection, now: Connection, visit: Visit): Steps {
  const { module, vehicle } = now
  const isNewlyKnown = isKnown(vehicle) && !isKnown(before.vehicle)
  const activates =
    module !== null && (isNewlyKnown || (visit.waitsToActivate && module.id !== null))
  const waitsToActivate = !activates && (isNewlyKnown || visit.waitsToActivate)
  const next = waitsToActivate === visit.waitsToActivate ? visit : { ...visit, waitsToActivate }

  if (lacksItsVehicle(now, visit)) {
    const loadsVehicle = visit.loading === null
    return { visit: loadsVehicle ? { ...next, loading: 'pending' } : next, activates, loadsVehicle }
  }
  return {
    visit: hearsEngine(module, visit.picked) ? { ...next, picked: null, loading: null } : next,
    activates,
    loadsVehicle: false,
  }
}
