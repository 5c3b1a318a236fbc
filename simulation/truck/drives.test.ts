import { getMiles } from 'app/core/sphere'
import { TripWorkflowConfig } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { planFuelStop } from 'simulation/backend/planFuelStop'
import { testTripWorkflowConfigs } from 'simulation/testForms'
import { expect, test } from 'vitest'
import { drives } from './drives'
import { Truck } from './Truck'

test("the truck is parked at each stop of the office's trip", () => {
  const payload = planFuelStop({
    version: 2,
    payload: Model.serialize(testTripWorkflowConfigs.Config1),
  })
  const { routePlan, ...config } = Model.deserialize(payload, TripWorkflowConfig)
  const { legs, start } = drives.trip
  const truck = new Truck(legs, 0, start)
  const stands = [12, 19, 23].map(minute => truck.read(60_000 * minute))
  const feet = routePlan!.routes.map(({ toWaypointId }, index) => {
    const stop = config.waypoints.find(({ id }) => id === toWaypointId)!
    return 5280 * getMiles(stands[index], stop.location as { latitude: number; longitude: number })
  })
  expect(stands.map(({ speed }) => speed)).toEqual([0, 0, 0])
  expect(Math.max(...feet)).toBeLessThan(100)
})
