/*
 * Checks that the trip drive fits the trip that the simulated office hands out, first by where the
 * truck stands and then by how far it drives. Both tests start the truck at time 0, so a minute of
 * the drive times 60,000 is the time to read.
 */
import { getMiles, type Point } from 'app/core/sphere'
import { KmToMiles } from 'app/core/units'
import { TripWorkflowConfig } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { readRoadChoice } from 'app/services/navigation/readRoadChoice'
import { openRoads } from 'app/services/navigation/roads/openRoads'
import { planRoutes } from 'app/services/navigation/roads/route'
import { SignTowns } from 'app/services/navigation/roads/SignTowns'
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
  // By the drive's legs, the truck stands from minute 10 to 14.5, from 17 to 20 and from 22.5 on.
  // One minute is taken from each stand.
  const stands = [12, 19, 23].map(minute => truck.read(60_000 * minute))
  // Pairs the routes with the stands by index, so the routes have to be in the order of travel.
  const feet = routePlan!.routes.map(({ toWaypointId }, index) => {
    const stop = config.waypoints.find(({ id }) => id === toWaypointId)!
    return 5280 * getMiles(stands[index], stop.location as Point)
  })
  expect(stands.map(({ speed }) => speed)).toEqual([0, 0, 0])
  expect(Math.max(...feet)).toBeLessThan(100)
})

test("the truck drives the office's trip on the route that the map shows", async () => {
  const { waypoints } = Model.deserialize(testTripWorkflowConfigs.Config1, TripWorkflowConfig)
  const { legs, start } = drives.trip
  const stops = [start, ...waypoints.map(({ location }) => location as Point)]
  const [route] = await planRoutes(await openRoads(), stops, readRoadChoice({}), new SignTowns([]))
  const truck = new Truck(legs, 0, start)
  // The truck moves for 5, 2.5 and 2.5 minutes at 105 km/h, which makes 17.5 km by minute 23.
  const km = truck.read(60_000 * 23).odometer - truck.read(0).odometer
  expect(Math.abs(route!.miles - km * KmToMiles)).toBeLessThan(0.1)
})
