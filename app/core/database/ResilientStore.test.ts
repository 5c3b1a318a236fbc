/*
 * Damages database files on purpose and checks what the store saves from them. `makeFile` stores
 * 200 trips, closes the store and changes the bytes of its file. A new store on the same path then
 * has to deal with the result.
 */
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { nodeDataFolder } from 'app/platform/nodeDataFolder'
import { expect, test, vi } from 'vitest'
import { ResilientStore } from './ResilientStore'
import { SchemaBuilder } from './SchemaBuilder'
import { unreadable } from './salvage'
import type { StorageOperation } from './Transaction'

interface Trip {
  no: number
  note: string
}

const schema = new SchemaBuilder()
  .addMigration(0, 1, db =>
    db.dispatch(async tx => {
      await tx.executeSql('CREATE TABLE schema (version INTEGER)')
      await tx.executeSql('INSERT INTO schema VALUES (1)')
      await tx.executeSql(
        'CREATE TABLE trip (id INTEGER PRIMARY KEY, no INTEGER UNIQUE, note TEXT)',
      )
    }),
  )
  .toSchema()

const add =
  (...trips: Trip[]): StorageOperation<void> =>
  async tx => {
    for (const { no, note } of trips)
      await tx.executeSql('INSERT INTO trip (no, note) VALUES (@no, @note)', [no, note])
  }

const readTrips: StorageOperation<Trip[]> = async tx =>
  (await tx.executeSql<Trip>('SELECT no, note FROM trip ORDER BY no')).all()

/**
 * The notes are numbered from 1000 to 1199, so a text such as `trip 1180.` occurs in just one row.
 */
const trips = Array.from({ length: 200 }, (_, index) => ({
  no: index + 1,
  // One note is so long that it fills several pages.
  note: `trip ${1000 + index}.`.padEnd(index === 120 ? 20_000 : 80, '-'),
}))
const lastTrip = { no: 201, note: 'after the damage' }

async function makeFile(change: (bytes: Buffer) => Buffer) {
  const path = join(nodeDataFolder(), `${crypto.randomUUID()}.db`)
  const store = new ResilientStore(path, schema)
  await store.initialize()
  await store.dispatch(add(...trips))
  await store.close()
  writeFileSync(path, change(readFileSync(path)))
  return path
}

/** Zeroes the page that contains the text. */
const wipe = (text: string) => (bytes: Buffer) => {
  // Rounds down to a multiple of the page size of 4096. Only the long note has 4000 dashes in a
  // row, so a search for them finds one of its pages.
  const start = bytes.indexOf(text) & ~4095
  return bytes.fill(0, start, start + 4096)
}

// The number is how many of the 200 trips are missing or have an unreadable note. With 31 lost,
// 170 whole trips remain, including the one added afterwards; without the header, only that one
// does.
test.each([
  ['a page of rows', wipe('trip 1180.'), 31],
  ['a part of one row', wipe('-'.repeat(4000)), 1],
  ['the last page', (bytes: Buffer) => bytes.subarray(0, -4096), 31],
  ['the header', wipe('SQLite format 3'), 200],
])('a file that lacks %s is replaced by one with everything else', async (_, change, lostCount) => {
  const path = await makeFile(change)
  const onReplaced = vi.fn()
  const store = new ResilientStore(path, schema)
  await store.initialize({ onReplaced })
  await store.dispatch(add(lastTrip))
  const found = await store.dispatch(readTrips)
  const whole = found.filter(({ note }) => note !== unreadable)
  expect(whole).toEqual([...trips.filter(trip => whole.some(({ no }) => no === trip.no)), lastTrip])
  expect(whole).toHaveLength(201 - lostCount)
  expect(onReplaced).toHaveBeenCalledOnce()
  expect(existsSync(`${path}.damaged`)).toBe(true)
  await store.close()
})

test('a replacement that was interrupted before its last step is finished at the next start', async () => {
  const path = await makeFile(bytes => bytes)
  // This is the state between the two renames: the old file is gone from its path, and the new one
  // isn't there yet.
  renameSync(path, `${path}.new`)
  const store = new ResilientStore(path, schema)
  await store.initialize()
  expect(await store.dispatch(readTrips)).toEqual(trips)
  await store.close()
})

test('an operation that finds damage runs again, and only the second run counts', async () => {
  const path = await makeFile(wipe('trip 1180.'))
  const store = new ResilientStore(path, schema)
  await store.initialize()
  await store.dispatch(async tx => {
    await tx.dispatch(add(lastTrip))
    // The operation hides the failure, but the store still has to react to the damage.
    await tx.dispatch(readTrips).catch(() => {})
  })
  const found = await store.dispatch(readTrips)
  // Only the numbers are compared, since the notes on the wiped page are lost. The last trip
  // appears once, so the insert of the first run wasn't kept.
  expect(found.map(({ no }) => no)).toEqual([...trips, lastTrip].map(({ no }) => no))
  await store.close()
})
