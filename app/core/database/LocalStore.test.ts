/*
 * Exercises the store through its public calls: the order of transactions, listeners, handlers,
 * migrations, resets, damage and slow operations. Each test uses a random file name, so none sees
 * the rows of another. `openStore` also registers the closing of the store for the end of the
 * test. The damage tests close the store first, change bytes of its file, and then open the same
 * path again.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { configureCategories, type LogRecord } from 'app/core/logging'
import { nodeDataFolder } from 'app/platform/nodeDataFolder'
import { expect, onTestFinished, test, vi } from 'vitest'
import { checkIntegrity } from './checkIntegrity'
import { LocalStore } from './LocalStore'
import { ResilientStore } from './ResilientStore'
import { SchemaBuilder } from './SchemaBuilder'
import type { StorageOperation } from './Transaction'

const add = (town: string) => (tx: Parameters<StorageOperation<unknown>>[0]) =>
  tx.executeSql('INSERT INTO stop (town) VALUES (@town)', [town])

const towns: StorageOperation<string[]> = async tx => {
  const result = await tx.executeSql<{ town: string }>('SELECT town FROM stop ORDER BY id')
  return result.all().map(row => row.town)
}

/**
 * A migration has to store its own version. Without this row, `getVersion` would return 0 after
 * the migration and `initialize` would fail.
 */
const createTables: StorageOperation<unknown> = async tx => {
  await tx.executeSql('CREATE TABLE schema (version INTEGER)')
  await tx.executeSql('INSERT INTO schema VALUES (1)')
  await tx.executeSql('CREATE TABLE stop (id INTEGER PRIMARY KEY, town TEXT UNIQUE)')
}

/**
 * Returns the builder and not the schema, so that a test can add a second migration.
 */
const firstSchema = () => new SchemaBuilder().addMigration(0, 1, db => db.dispatch(createTables))

async function openStore(path = `${crypto.randomUUID()}.db`, schema = firstSchema().toSchema()) {
  const store = new LocalStore(path, schema)
  await store.initialize()
  // If a test has already closed the store, closing it again fails because no database is open.
  // That failure doesn't matter here.
  onTestFinished(() => store.close().catch(() => {}))
  return store
}

test('operations run in the order of their dispatch, each in its own transaction', async () => {
  const store = await openStore()
  const steps: string[] = []
  const slow: StorageOperation<void> = async tx => {
    await tx.dispatch(add('Reno'))
    // Gives the quick operation 20 ms to overtake, which it would do if the queue didn't hold it
    // back.
    await new Promise(resolve => setTimeout(resolve, 20))
    steps.push('slow')
    // The error rolls back Reno, so the read at the end finds only Elko.
    throw new Error('too late')
  }
  const outcomes = Promise.allSettled([
    store.dispatch(slow),
    store.dispatch(async tx => {
      steps.push('quick')
      await tx.dispatch(add('Elko'))
    }),
    store.dispatch(towns),
  ])
  expect((await outcomes)[2]).toMatchObject({ value: ['Elko'] })
  expect(steps).toEqual(['slow', 'quick'])
})

test('change listeners are called after each commit that changed rows, before the caller continues', async () => {
  const store = await openStore()
  const heard: string[] = []
  const listener = () => heard.push('change')
  store.addChangeListener(listener)

  await store.dispatch(tx => Promise.all([tx.dispatch(add('Reno')), tx.dispatch(add('Elko'))]))
  heard.push('caller')
  await store.dispatch(towns)
  await expect(store.dispatch(add('Reno'))).rejects.toThrow('UNIQUE')
  store.removeChangeListener(listener)
  await store.dispatch(add('Ely'))

  // Two inserts in one transaction cause a single call. The read, the insert that fails and the
  // insert after the removal of the listener cause none.
  expect(heard).toEqual(['change', 'caller'])
})

test('handlers are awaited, and can turn a success into a failure but not the reverse', async () => {
  const store = await openStore()
  const onError = vi.fn(async () => {})
  const onSuccess = vi.fn(async () => {
    throw new Error('handler failed')
  })

  // The success handler runs after the commit. Its error rejects the dispatch, but Reno stays
  // stored, as the next line shows.
  await expect(store.dispatch(add('Reno'), { onSuccess })).rejects.toThrow('handler failed')
  expect(await store.dispatch(towns)).toEqual(['Reno'])
  // Reno is already there, so the UNIQUE column refuses it. The handler returns normally, and the
  // caller still gets the error.
  await expect(store.dispatch(add('Reno'), { onError })).rejects.toThrow('UNIQUE')
  expect(onError).toHaveBeenCalledOnce()
  await expect(store.dispatch(add('Reno'), { onError: onSuccess })).rejects.toThrow(
    'handler failed',
  )
})

test('a failed migration is rolled back completely, and the next start continues from there', async () => {
  const path = `${crypto.randomUUID()}.db`
  // The migration reads this when it runs, so the same schema fails at the first start and
  // succeeds at the second.
  let isBroken = true
  const schema = firstSchema()
    .addMigration(1, 2, db =>
      db.dispatch(async tx => {
        await tx.executeSql('ALTER TABLE stop ADD COLUMN note TEXT')
        // The note column has been added by now. If the rollback left it in place, the second
        // start would fail when adding it again.
        if (isBroken) await tx.executeSql('ALTER TABLE missing ADD COLUMN note TEXT')
        await tx.executeSql('UPDATE schema SET version = 2')
      }),
    )
    .toSchema()

  await expect(openStore(path, schema)).rejects.toThrow('no such table: missing')
  isBroken = false
  const store = await openStore(path, schema)
  expect(await store.getVersion()).toBe(2)
})

test('a database from a later release is rejected and left alone', async () => {
  const path = `${crypto.randomUUID()}.db`
  const later = await openStore(path)
  await later.dispatch(tx => tx.executeSql('UPDATE schema SET version = 7'))
  await later.close()

  // The schema leads from 0 to 1 and from 1 to 2, but has no single migration from 0 to 2 to fall
  // back on. The original error therefore reaches the caller.
  await expect(
    openStore(
      path,
      firstSchema()
        .addMigration(1, 2, async () => {})
        .toSchema(),
    ),
  )
    .rejects //
    .toThrow('unable to find a usable migration from schema version=7 to target version=2')
})

test('a reset removes everything and starts again from version 0', async () => {
  const path = `${crypto.randomUUID()}.db`
  const before = await openStore(path)
  await before.dispatch(add('Reno'))
  await before.close()

  const after = new LocalStore(path, before.schema)
  // The reset also removes the `schema` table, so the version counts as 0 and the first migration
  // creates empty tables.
  await after.initialize({ reset: true })
  expect(await after.dispatch(towns)).toEqual([])
  await after.close()
})

test('a damaged database is reported, and its readable rows stay usable', async () => {
  const path = join(nodeDataFolder(), `${crypto.randomUUID()}.db`)
  const before = await openStore(path)
  await before.dispatch(add('Reno'))
  await before.close()
  // SQLite moves the write-ahead log into the main file when the last connection closes, so these
  // bytes include the row.
  const bytes = readFileSync(path)
  const indexEntry = bytes.indexOf('Reno')
  // The town is stored twice, in the table and in the index of its UNIQUE column. Changing one
  // copy to another text of the same length makes them disagree, while both stay readable.
  bytes.write('Elko', indexEntry)
  writeFileSync(path, bytes)

  const messages = recordLog('ERROR')
  const store = await openStore(path)
  await checkIntegrity(store)
  expect(messages).toEqual([expect.stringContaining('table=stop is damaged')])
  expect(await store.dispatch(towns)).toHaveLength(1)
})

test('a long table is checked in slices, and other operations run between them', async () => {
  const path = join(nodeDataFolder(), `${crypto.randomUUID()}.db`)
  const before = await openStore(path)
  await before.dispatch(async tx => {
    await tx.executeSql('CREATE TABLE reading (id INTEGER PRIMARY KEY, value TEXT)')
    await tx.executeSql(`WITH RECURSIVE number(no) AS (
        SELECT 1 UNION ALL SELECT no + 1 FROM number WHERE no < 60000
      ) INSERT INTO reading SELECT no, 'value ' || no FROM number`)
  })
  const messages = recordLog('ERROR')
  let hasEnded = false
  const check = checkIntegrity(before).then(() => {
    hasEnded = true
  })
  // If the check held the queue until its end, the first of these reads would have to wait for it,
  // and `hasEnded` would be true below.
  for (let turn = 0; turn < 10; turn++) await before.dispatch(towns)
  expect(hasEnded).toBe(false)
  await check
  expect(messages).toEqual([])

  await before.close()
  const bytes = readFileSync(path)
  // Clearing the low 12 bits rounds down to the start of a 4096-byte page, for example from 10000
  // to 8192.
  const pageStart = bytes.indexOf('value 30000') & ~4095
  writeFileSync(path, bytes.fill(0, pageStart, pageStart + 4096))
  const store = new ResilientStore(path, before.schema)
  await store.initialize()
  await checkIntegrity(store)
  await store.close()
  expect(messages[0]).toContain('replacing the damaged database')
})

test('an operation that blocks the others is named in the log', async () => {
  const store = await openStore()
  const messages = recordLog('WARN')
  // This must come before the dispatch, which starts the timer. Only these two functions are
  // faked, so everything else keeps running in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())

  await store.dispatch(async function loadTowns(tx) {
    await tx.dispatch(towns)
    // Passes the limit of 1500 ms while the transaction is still open.
    vi.advanceTimersByTime(1600)
  })
  expect(messages).toEqual([expect.stringMatching(/loadTowns.*SELECT town FROM stop/)])
})

/**
 * The returned array keeps filling as the test goes on, so call this before the step whose
 * messages matter.
 */
function recordLog(level: 'WARN' | 'ERROR') {
  const messages: string[] = []
  const handler = { handle: (record: LogRecord) => void messages.push(record.message) }
  configureCategories({ root: { level, handlers: [handler] } })
  onTestFinished(() => configureCategories({}))
  return messages
}
