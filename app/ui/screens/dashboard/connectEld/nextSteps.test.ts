/*
 * Tests findNextSteps with a table in which each row gives the connection before and now, the
 * flow's state and the expected result. Whatever a row leaves out is filled in with null for the
 * connection and initialConnectFlow for the flow. The result is compared with toMatchObject, so a
 * row says nothing about fields that it doesn't list.
 */
import { Device, Vehicle } from 'app/models/ModelRegistry'
import { expect, test } from 'vitest'
import { type ConnectFlow, type Connection, findNextSteps, initialConnectFlow } from './nextSteps'

/**
 * Counts as stored because it has an id, and has engine data. Each variant changes one field of a
 * clone, so a different result can be traced to that field.
 */
const module = new Device({ id: 1, vin: 'V', engineConnected: true, displayName: 'PT30' })
const isNew = module.clone({ id: null })
/**
 * Keeps its VIN, so its row shows that missing engine data alone is enough to prevent loading the
 * vehicle.
 */
const isDeaf = module.clone({ engineConnected: false })
const numbered = new Vehicle({ id: 1, vin: 'V', cmvPowerUnitNumber: 'T-1' })
const unnumbered = numbered.clone({ cmvPowerUnitNumber: null })

type Row = [string, Partial<Connection>, Partial<Connection>, Partial<ConnectFlow>, object]

// The last three rows follow one case through time: the vehicle is known first and sets
// waitsToActivate, a module without an id keeps it set, and the id finally starts recording and
// clears it.
test.each<Row>([
  [
    'the vehicle of a connected module is loaded',
    {},
    { module },
    { picked: module },
    { loadsVehicle: true, connectFlow: { picked: module, loading: 'pending' } },
  ],
  [
    'a vehicle that is loading is not loaded again',
    { module },
    { module },
    { picked: module, loading: 'pending' },
    { loadsVehicle: false, activates: false },
  ],
  [
    'loading an unknown vehicle ends the wait for it',
    { module },
    { module },
    { picked: module, loading: 'complete' },
    { loadsVehicle: false, connectFlow: { picked: null } },
  ],
  [
    'a module without engine data stays picked',
    {},
    { module: isDeaf },
    { picked: isDeaf },
    { loadsVehicle: false, connectFlow: { picked: isDeaf } },
  ],
  [
    'adding the number of the vehicle starts recording',
    { module, vehicle: unnumbered },
    { module, vehicle: numbered },
    {},
    { activates: true, connectFlow: { waitsToActivate: false } },
  ],
  [
    'recording waits until the vehicle is stored',
    { module, vehicle: unnumbered },
    { module, vehicle: numbered.clone({ id: null }) },
    {},
    { activates: false, connectFlow: { waitsToActivate: false } },
  ],
  [
    'recording waits for a module if the vehicle is known first',
    {},
    { vehicle: numbered },
    {},
    { activates: false, connectFlow: { waitsToActivate: true } },
  ],
  [
    'recording waits until the module is stored',
    { vehicle: numbered },
    { module: isNew, vehicle: numbered },
    { waitsToActivate: true },
    { activates: false, connectFlow: { waitsToActivate: true } },
  ],
  [
    'recording starts once the module is stored',
    { module: isNew, vehicle: numbered },
    { module, vehicle: numbered },
    { waitsToActivate: true },
    { activates: true, connectFlow: { waitsToActivate: false } },
  ],
])('%s', (_, before, now, connectFlow, expected) => {
  // Spread first, so that a row's own module or vehicle replaces the null.
  const none = { module: null, vehicle: null }
  const steps = findNextSteps(
    { ...none, ...before },
    { ...none, ...now },
    { ...initialConnectFlow, ...connectFlow },
  )
  expect(steps).toMatchObject(expected)
})
