/*
 * Tests the query builder and the basic record operations on real database files or test
 * databases: the SQL that is built, how many records come back, inserts and updates, rollback, and
 * reading past file damage. Vehicles serve as sample records, and their IDs follow the order of
 * insertion.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Vehicle } from 'app/models/vehicle/Vehicle'
import { nodeDataFolder } from 'app/platform/nodeDataFolder'
import { openTestDatabase } from 'simulation/testing/database'
import { expect, onTestFinished, test } from 'vitest'
import { AppDatabase } from './AppDatabase'
import { deleteModels, findModels } from './queries'
import { deleteModel, getModel, insertModels, saveModel } from './records'

/**
 * Can be shared by the tests because each query method returns a new query and leaves this one as
 * it is.
 */
const vehicles = findModels(Vehicle).orderBy('id ASC')

async function openWithVehicles(...vins: string[]) {
  const db = await openTestDatabase()
  await db.dispatch(insertModels(vins.map(vin => new Vehicle({ vin, carrierId: 1 }))))
  return db
}

const vinsOf = async (db: AppDatabase) => (await db.dispatch(vehicles)).map(({ vin }) => vin)

test('the conditions of a query are joined by AND and share their parameters', async () => {
  const db = await openWithVehicles('A', 'B', 'C')
  const query = findModels(Vehicle)
    .filter('vin = @vin OR id = @id', ['A', 2])
    .filter('id >= @id')
    .orderBy('id DESC')
    .limit(0)
  expect(query.toSql()).toBe(
    'SELECT vehicle.* FROM vehicle WHERE (vin = @vin OR id = @id) AND (id >= @id) ORDER BY id DESC',
  )
  expect(await db.dispatch(query)).toEqual([expect.objectContaining({ id: 2, vin: 'B' })])
})

test('the methods of a query decide how many records it returns', async () => {
  const db = await openWithVehicles('A', 'B', 'C')
  const none = vehicles.filter('vin = @vin', ['X'])
  expect(await db.dispatch(vehicles.first())).toMatchObject({ vin: 'A' })
  expect(await db.dispatch(vehicles.limit(2))).toHaveLength(2)
  expect(await db.dispatch(none.first())).toBeNull()
  expect(await db.dispatch(none.oneOrNone())).toBeNull()
  await expect(db.dispatch(none.one())).rejects.toThrow(
    `expected only one result but found 0 from query=${none.one().toSql()}`,
  )
  // Three vehicles exist, but one() reads at most two rows, enough to know that the result isn't
  // unique. The message therefore says 2.
  await expect(db.dispatch(vehicles.one())).rejects.toThrow('expected only one result but found 2')
  await expect(db.dispatch(vehicles.oneOrNone())).rejects.toThrow(
    'expected at most one result but found 2',
  )
})

test('a query can join tables and read single fields', async () => {
  const db = await openWithVehicles('A', 'A', 'B')
  const joined = findModels(Vehicle)
    .onlyFields('vin', 'hasAutoIdlePD')
    .join('carrier', 'carrier.id = vehicle.carrierId')
    .filter('carrier.remoteId = @carrier', ['carrier-1'])
    .filter('vin = @vin', ['B'])
  // The result is a plain object with just the two fields, not a Vehicle.
  expect(await db.dispatch(joined)).toEqual([{ vin: 'B', hasAutoIdlePD: false }])
})

test('a record is inserted once and updated from then on', async () => {
  const db = await openWithVehicles('A')
  const saved = await db.dispatch(saveModel(new Vehicle({ vin: 'B', carrierId: 1 })))
  expect(saved.id).toBe(2)
  await db.dispatch(saveModel(saved.clone({ vin: 'C' })))
  expect(await db.dispatch(getModel(Vehicle, 2))).toEqual(saved.clone({ vin: 'C' }))

  expect(await db.dispatch(deleteModel(saved))).toBe(1)
  // The row is gone but the record still has its ID, so saving is an update that matches nothing.
  // It returns the same object and doesn't bring the vehicle back.
  expect(await db.dispatch(saveModel(saved))).toBe(saved)
  expect(await vinsOf(db)).toEqual(['A'])
})

test('a list that is too long for one statement is inserted completely', async () => {
  const db = await openTestDatabase()
  const vins = Array.from({ length: 250 }, (_, index) => `${index}`)
  expect(await db.dispatch(insertModels(vins.map(vin => new Vehicle({ vin }))))).toBe(250)
  expect(await vinsOf(db)).toEqual(vins)
})

test('a failure in a transaction also undoes its earlier changes', async () => {
  const db = await openWithVehicles('A', 'B')
  const failing = db.dispatch(async tx => {
    // Shows that the deletion took effect inside the transaction, so finding A again at the end
    // proves a rollback.
    expect(await tx.dispatch(deleteModels(Vehicle).filter('vin = @vin', ['A']))).toBe(1)
    await tx.dispatch(vehicles.filter('vin = @vin', ['A']).one())
  })
  await expect(failing).rejects.toThrow('expected only one result')
  expect(await vinsOf(db)).toEqual(['A', 'B'])
})

test('rows in a damaged part of the file leave the others readable', async () => {
  const path = join(nodeDataFolder(), `${crypto.randomUUID()}.db`)
  const before = new AppDatabase(path)
  await before.initialize()
  // Each VIN fills several pages of 4096 bytes. A page starts with the number of the next one.
  const vins = ['A', 'B', 'C'].map(letter => letter.repeat(20_000))
  await before.dispatch(insertModels(vins.map(vin => new Vehicle({ vin }))))
  // The file is edited directly below, so no connection may still have it open.
  await before.close()
  const bytes = readFileSync(path)
  // A full overflow page holds a 4-byte page number and 4092 bytes of content. A row's first page
  // has no room for that many letters beside its headers, so the first such run starts right after
  // a page number. Overwriting that number cuts off the rest of B's value.
  bytes.fill(0xff, bytes.indexOf('B'.repeat(4092)) - 4, bytes.indexOf('B'.repeat(4092)))
  writeFileSync(path, bytes)

  const after = new AppDatabase(path)
  await after.initialize()
  onTestFinished(() => after.close())
  // Only B is lost; C, stored after it, is still returned.
  expect(await vinsOf(after)).toEqual([vins[0], vins[2]])
})
