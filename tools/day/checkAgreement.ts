import { forceSync } from 'app/actions/sync'
import { SyncResources } from 'app/models/syncResources'
import { until } from 'simulation/testing/chat'
import { readPhotos } from 'simulation/testing/papers'
import { expect } from 'vitest'
import { compareDrive } from '../drives/compareDrive'
import { compareRecords, type DriverActions, readPhone } from './compareRecords'
import type { DriversPhone } from './DriversPhone'
import type { Day } from './openDay'
import { tripSteps } from './playDay'

/** How many seconds may be missing or extra. A phone needs a few each time it finds the module. */
const allowedSeconds = 30

/** Checks that the logs show everything that the truck has driven, once. */
export function checkDriving({ coDriver, driver, truck }: Day) {
  const logs = [driver, coDriver].map(phone => phone.getState().dailyLogs.all)
  const { missed, seconds } = compareDrive(logs, truck, Date.now())
  expect(missed).toEqual([0, 0])
  expect(Math.max(...Object.values(seconds)), JSON.stringify(seconds)).toBeLessThan(allowedSeconds)
}

/** Checks that the backend has everything that the drivers did, once, and that the phones agree. */
export async function checkAgreement(day: Day, driverActions: DriverActions) {
  const phones = [day.driver, day.coDriver]
  await day.settle()
  for (const phone of phones) await syncUntilIdle(phone)

  const shown = phones.map(readPhone)
  const { unclaimed } = await compareRecords(day.server, shown, driverActions, tripSteps)
  expect(unclaimed.filter(({ start }) => day.truck.read(start).speed === 0)).toEqual([])
  for (const phone of phones) {
    for (const document of phone.getState().documents.documents) {
      const comment = document.responses.at(-1)!.value
      expect(await phone.do(() => readPhotos(document))).toEqual([comment])
    }
  }
}

async function syncUntilIdle(phone: DriversPhone) {
  await phone.recover()
  await phone.act(forceSync(Object.values(SyncResources)))
  await until(() => {
    const { messages, sync } = phone.getState()
    const { failedResources, isSyncing, resources } = sync
    return !isSyncing && [...failedResources, ...resources, ...messages.unsentMessages].length === 0
  })
}
