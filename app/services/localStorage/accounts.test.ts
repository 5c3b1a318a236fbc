/*
 * Checks that carriers and drivers are found by local and by backend ID, and which lookups return
 * null or reject when nothing matches.
 */
import { User } from 'app/models/profile/User'
import { findIds, openTestDatabase } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import * as accounts from './accounts'

test('carriers and drivers are found by their IDs', async () => {
  const db = await openTestDatabase()
  // Has no backend ID and gets local ID 3, which the lookup with null must find.
  await db.dispatch(accounts.saveUser(new User({ carrierId: 1 })))
  const cases = [
    [accounts.getCarrier(1), 1],
    [accounts.findCarrierByRemoteId('carrier-1'), 1],
    [accounts.findCarrierByRemoteId('carrier-2'), null],
    [accounts.getUser(2), 2],
    [accounts.findUserByRemoteId('driver-2'), 2],
    [accounts.findUserByRemoteId('driver-3'), null],
    [accounts.findUserByRemoteId(null), 3],
  ] as const
  for (const [operation, id] of cases) expect(await findIds(db, operation)).toBe(id)

  await expect(db.dispatch(accounts.getCarrier(2))).rejects.toThrow('found 0')
  await expect(db.dispatch(accounts.getUser(4))).rejects.toThrow('found 0')
  // Saving a driver doesn't replace one with the same backend ID, so the lookup now matches two
  // and rejects.
  await db.dispatch(accounts.saveUser(new User({ remoteId: 'driver-1' })))
  await expect(db.dispatch(accounts.findUserByRemoteId('driver-1'))).rejects.toThrow('found 2')
})
