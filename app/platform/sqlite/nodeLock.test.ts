/*
 * These tests pin down who may open a database file under Node. A `.lock` folder and a `.pid` file
 * beside the database name its owner, and opening succeeds only if that owner is gone.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { nodeDataFolder } from '../nodeDataFolder'
import { sqlite } from './index.node'

const newPath = () => join(nodeDataFolder(), `${crypto.randomUUID()}.db`)

test('a database can be opened again after its process was killed', async () => {
  const path = newPath()
  mkdirSync(`${path}.lock`)
  // No running process may have this ID, or the open would be refused as in the next test.
  writeFileSync(`${path}.pid`, '4194305')
  const connection = await sqlite.open(path)
  const statement = await connection.prepare('CREATE TABLE stop (id)')
  await statement.all([])
  await statement.finalize()
  await connection.close()
})

test('a database that another process has opened is refused', async () => {
  const path = newPath()
  mkdirSync(`${path}.lock`)
  // The parent of the test process is another process that is still running.
  writeFileSync(`${path}.pid`, `${process.ppid}`)
  await expect(sqlite.open(path)).rejects.toThrow('is in use')
})

test('a database that this process has already opened is refused', async () => {
  const path = newPath()
  const connection = await sqlite.open(path)
  await expect(sqlite.open(path)).rejects.toThrow('is in use')
  await connection.close()
})
