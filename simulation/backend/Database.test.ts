/*
 * Repeats a sign-up in a new folder with 0, 1, 2 and more permitted disk changes until one run
 * completes. After each run, a second server opens the folder and shows what was kept.
 */
import { files } from 'app/platform/files'
import { expect, test, vi } from 'vitest'
import { createDriver } from './accounts'
import { BackendServer } from './BackendServer'

async function signUp(folder: string) {
  const server = new BackendServer(folder)
  await server.initialize()
  const { db } = server
  db.drivers.save(createDriver(db.createId(), 'nia@korvanta.example', 'driver-2'))
  await db.save()
}

/** Lets only this many changes reach the disk, as if the process had ended after them. */
function endAfter(changes: number) {
  for (const name of ['createFolder', 'delete', 'write', 'append', 'move'] as const) {
    const change = files[name] as (...args: unknown[]) => Promise<void>
    vi.spyOn(files, name).mockImplementation(async (...args: unknown[]) => {
      // The counter is shared by all five functions and keeps falling, so nothing is written after
      // the first failure.
      if (changes-- <= 0) throw new Error('ended')
      await change(...args)
    })
  }
}

test('no matter when a process ends, changes are saved completely or not at all', async () => {
  const found = new Set<string>()
  for (let changes = 0, isComplete = false; !isComplete; changes++) {
    const folder = `${files.temporary}/${crypto.randomUUID()}`
    endAfter(changes)
    isComplete = await signUp(folder).then(
      () => true,
      () => false,
    )
    vi.restoreAllMocks()

    const server = new BackendServer(folder)
    await server.initialize()
    const { drivers, vehicles, logBooks } = server.db
    found.add(`${[drivers, vehicles, logBooks].map(table => table.all().length)}`)
    // Otherwise, the next account would replace an existing one.
    expect(drivers.get(server.db.createId())).toBeUndefined()
  }
  // The seed has three drivers, and the sign-up adds a fourth. A run that ends before the seed is
  // saved also gives "3,3,1", because the second server then seeds the folder again.
  expect([...found]).toEqual(['3,3,1', '4,3,1'])
})
