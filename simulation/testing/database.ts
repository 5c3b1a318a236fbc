import type { StorageOperation } from 'app/core/database'
import { Carrier } from 'app/models/profile/Carrier'
import { User } from 'app/models/profile/User'
import { AppDatabase } from 'app/services/localStorage/AppDatabase'
import { saveCarrier, saveUser } from 'app/services/localStorage/accounts'
import { onTestFinished } from 'vitest'

/** Opens a new database with carrier 1 and its drivers 1 and 2. */
export async function openTestDatabase() {
  const db = new AppDatabase(`${crypto.randomUUID()}.db`)
  await db.initialize()
  onTestFinished(() => db.close())
  await saveAll(db, [
    saveCarrier(new Carrier({ remoteId: 'carrier-1' })),
    saveUser(new User({ remoteId: 'driver-1', carrierId: 1 })),
    saveUser(new User({ remoteId: 'driver-2', carrierId: 1 })),
  ])
  return db
}

/** Runs operations one after another in one transaction. */
export function saveAll(db: AppDatabase, operations: readonly StorageOperation<unknown>[]) {
  return db.dispatch(async tx => {
    for (const operation of operations) await tx.dispatch(operation)
  })
}

type Found = { id: number | null } | null

/** Returns the IDs of the records that an operation finds. */
export async function findIds(db: AppDatabase, operation: StorageOperation<Found | Found[]>) {
  const found = await db.dispatch(operation)
  return Array.isArray(found) ? found.map(record => record?.id) : (found?.id ?? null)
}

/** Simulates a full phone: until there is space again, the table refuses this kind of change. */
export const fillDisk = (
  db: AppDatabase,
  table: string,
  change: 'INSERT' | 'UPDATE' | 'DELETE' = 'INSERT',
) =>
  db.executeSql(
    `CREATE TRIGGER full${change} BEFORE ${change} ON ${table} BEGIN SELECT RAISE(ABORT, 'disk is full'); END`,
  )

export async function makeRoom(db: AppDatabase) {
  for (const change of ['INSERT', 'UPDATE', 'DELETE']) {
    await db.executeSql(`DROP TRIGGER IF EXISTS full${change}`)
  }
}
