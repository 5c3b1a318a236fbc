import { Device, Vehicle } from 'app/models/ModelRegistry'
import { expect, test } from 'vitest'
import { type Connection, findNextSteps, firstVisit, type Visit } from './nextSteps'

const module = new Device({ id: 1, vin: 'V', engineConnected: true, displayName: 'PT30' })
const isNew = module.clone({ id: null })
const isDeaf = module.clone({ engineConnected: false })
const numbered = new Vehicle({ id: 1, vin: 'V', cmvPowerUnitNumber: 'T-1' })
const unnumbered = numbered.clone({ cmvPowerUnitNumber: null })

type Row = [string, Partial<Connection>, Partial<Connection>, Partial<Visit>, object]

test.each<Row>([
  [
    'its vehicle is loaded once',
    {},
    { module },
    { picked: module },
    { loadsVehicle: true, visit: { picked: module, loading: 'pending' } },
  ],
  [
    'while the vehicle loads, nothing begins anew',
    { module },
    { module },
    { picked: module, loading: 'pending' },
    { loadsVehicle: false, activates: false },
  ],
  [
    'a vehicle that nobody knows ends the wait for it',
    { module },
    { module },
    { picked: module, loading: 'complete' },
    { loadsVehicle: false, visit: { picked: null } },
  ],
  [
    'a module that does not hear the engine stays picked',
    {},
    { module: isDeaf },
    { picked: isDeaf },
    { loadsVehicle: false, visit: { picked: isDeaf } },
  ],
  [
    'a number for the vehicle begins the record',
    { module, vehicle: unnumbered },
    { module, vehicle: numbered },
    {},
    { activates: true, visit: { waitsToActivate: false } },
  ],
  [
    'the record waits until the vehicle is stored',
    { module, vehicle: unnumbered },
    { module, vehicle: numbered.clone({ id: null }) },
    {},
    { activates: false, visit: { waitsToActivate: false } },
  ],
  [
    'the record waits for the module of a vehicle that is known before',
    {},
    { vehicle: numbered },
    {},
    { activates: false, visit: { waitsToActivate: true } },
  ],
  [
    'the record waits until the module is stored',
    { vehicle: numbered },
    { module: isNew, vehicle: numbered },
    { waitsToActivate: true },
    { activates: false, visit: { waitsToActivate: true } },
  ],
  [
    'the record begins once the module is stored',
    { module: isNew, vehicle: numbered },
    { module, vehicle: numbered },
    { waitsToActivate: true },
    { activates: true, visit: { waitsToActivate: false } },
  ],
])('%s', (_, before, now, visit, expected) => {
  const none = { module: null, vehicle: null }
  const steps = findNextSteps(
    { ...none, ...before },
    { ...none, ...now },
    { ...firstVisit, ...visit },
  )
  expect(steps).toMatchObject(expected)
})
