/*
 * Exercises SqliteDatabase with real SQL, so the results follow SQLite's own rules for conflicts,
 * rollbacks and row counts. Before each test, a new database gets an empty table. The transaction
 * tests send statements through the transaction, and those about undone or handled failures then
 * read the table outside it, where only committed rows are left.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { SqliteDatabase } from './SqliteDatabase'

let db: SqliteDatabase

// The random name keeps the rows of one test out of the next, so IDs start at 1 each time. A
// repeated town breaks the unique constraint, which is how the tests make a statement fail.
beforeEach(async () => {
  db = await SqliteDatabase.open(`${crypto.randomUUID()}.db`)
  await db.executeSql('CREATE TABLE stop (id INTEGER PRIMARY KEY, town TEXT UNIQUE, note TEXT)')
})

afterEach(() => db.close())

const towns = async () => {
  const result = await db.executeSql<{ town: string }>('SELECT town FROM stop ORDER BY id')
  return result.all().map(row => row.town)
}

test('values are assigned to parameter names in the order in which the names first occur', async () => {
  const sql = `SELECT @b AS b, '@no ?' AS text, @a AS a, "@b" AS quoted, @b || @c AS both -- @d
    FROM (SELECT 'x' AS "@b") /* @e */`
  const result = await db.executeSql(sql, ['1', '2', '3'])
  expect(result.one()).toEqual({ b: '1', text: '@no ?', a: '2', quoted: 'x', both: '13' })
  await expect(db.executeSql(sql, ['1', '2'])).rejects.toThrow('expected 3 arguments but got 2')
})

test('only statements that change rows report changed rows', async () => {
  const insert = await db.executeSql("INSERT INTO stop (town) VALUES ('Reno'), ('Elko')")
  expect(insert).toMatchObject({ rowsAffected: 2, insertId: 2 })
  expect(await db.executeSql('SELECT * FROM stop')).toMatchObject({ rowsAffected: 0 })

  const { rowsAffected } = await db.transaction(async tx => {
    await tx.executeSql('UPDATE stop SET note = @note', ['closed'])
    await tx.executeSql('SELECT * FROM stop')
    await tx.executeSql('DELETE FROM stop WHERE id = 1')
  })
  // The update changes two rows, the query none and the deletion one.
  expect(rowsAffected).toBe(3)
})

test("a failed statement rolls back the transaction, and its error has SQLite's own text", async () => {
  const failing = db.transaction(async tx => {
    await tx.executeSql("INSERT INTO stop (town) VALUES ('Reno')")
    await tx.executeSql("INSERT INTO stop (town) VALUES ('Reno')")
  })
  await expect(failing).rejects.toThrow('UNIQUE constraint failed: stop.town')
  expect(await towns()).toEqual([])
})

test('a transaction continues if its operation handles a failed statement', async () => {
  await db.transaction(async tx => {
    await tx.executeSql("INSERT INTO stop (town) VALUES ('Reno')")
    // By default, a conflict undoes only the failed statement, so Reno stays and the transaction
    // is still open for Elko.
    await tx.executeSql("INSERT INTO stop (town) VALUES ('Reno')").catch(() => {})
    await tx.executeSql("INSERT INTO stop (town) VALUES ('Elko')")
  })
  expect(await towns()).toEqual(['Reno', 'Elko'])
})

test('nothing is stored once SQLite itself has rolled back, even if the failure was handled', async () => {
  const transaction = db.transaction(async tx => {
    await tx.executeSql("INSERT INTO stop (town) VALUES ('Reno')")
    // OR ROLLBACK ends the transaction inside SQLite. Without a check for that, the insert of Elko
    // would be committed on its own. Instead, it's refused, and the commit throws the stored
    // constraint error although the operation caught it.
    await tx.executeSql("INSERT OR ROLLBACK INTO stop (town) VALUES ('Reno')").catch(() => {})
    await tx.executeSql("INSERT INTO stop (town) VALUES ('Elko')").catch(() => {})
  })
  await expect(transaction).rejects.toThrow('UNIQUE constraint failed')
  expect(await towns()).toEqual([])
})

test('a statement is rejected after its transaction has ended', async () => {
  let late = () => Promise.resolve<unknown>(undefined)
  await db.transaction(tx => {
    late = () => tx.executeSql("INSERT INTO stop (town) VALUES ('Reno')")
  })
  await expect(late()).rejects.toThrow('transaction has ended')
  expect(await towns()).toEqual([])
})

test('statements started together run one after another, in order', async () => {
  // Nothing is awaited between the calls. The count of 0 shows that the deletion ran before the
  // last query, yet after both towns were read.
  const { result } = await db.transaction(tx =>
    Promise.all([
      tx.executeSql("INSERT INTO stop (town) VALUES ('Reno'), ('Elko')"),
      tx.executeSql('SELECT town FROM stop WHERE id = @id', [1]),
      tx.executeSql('SELECT town FROM stop WHERE id = @id', [2]),
      tx.executeSql('DELETE FROM stop'),
      tx.executeSql('SELECT COUNT(*) AS count FROM stop'),
    ]),
  )
  expect(result.map(each => each.all())).toEqual([
    [],
    [{ town: 'Reno' }],
    [{ town: 'Elko' }],
    [],
    [{ count: 0 }],
  ])
})

test('a statement works again after it was dropped from the prepared ones', async () => {
  for (let round = 0; round < 2; round++) {
    for (let i = 0; i < 120; i++) {
      // The number is part of the text, which makes 120 different statements. A bound parameter
      // would make it the same one each time.
      expect((await db.executeSql(`SELECT ${i} AS value`)).scalar('value')).toBe(i)
    }
  }
})

test('`one` fails unless a result has exactly one row', async () => {
  const none = await db.executeSql('SELECT * FROM stop')
  expect([none.first(), none.scalar('town')]).toEqual([undefined, undefined])
  expect(() => none.one()).toThrow('expected one result but got 0')
  const two = await db.executeSql('SELECT 1 UNION SELECT 2')
  expect(() => two.one()).toThrow('expected one result but got 2')
})
