/*
 * Checks that form text becomes numbers: "80,000" gives 80000, "13.5 ft" gives 13.5, and an empty
 * width gives null.
 */
import { expect, test } from 'vitest'
import { RoutingProfile } from './RoutingProfile'

test('the sizes and weights of the truck may have commas and units', () => {
  const values = { vehicleTotalWeight: '80,000', vehicleHeight: '13.5 ft', vehicleWidth: '' }
  expect(RoutingProfile.fromForm(values)).toMatchObject({
    vehicleTotalWeight: 80_000,
    vehicleHeight: 13.5,
    vehicleWidth: null,
  })
})
