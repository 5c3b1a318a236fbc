import { SystemInfo } from 'app/core/SystemInfo'
import { BackendError } from 'app/models/BackendError'
import { DailyLog } from 'app/models/ModelRegistry'
import { files } from 'app/platform/files'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import { createMockBackend } from 'app/services/backend/mock/createMockBackend'
import { demoDriver } from 'app/services/backend/mock/seed'
import type { Backend } from 'app/services/backend/types'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { listen } from './listen'

const closeAll: (() => Promise<void>)[] = []

beforeAll(async () => {
  await SystemInfo.initialize()
  await files.createFolder(files.temporary)
})
afterAll(async () => {
  for (const close of closeAll) await close()
})

const forms = {
  'inside the application': async () => {
    const backend = createMockBackend({ apiUrl: 'http://backend.invalid' })
    backend.delays = { long: 0, medium: 0, short: 0 }
    return backend
  },
  'over HTTP': async () => {
    const { url, close } = await listen({ folder: `${files.temporary}/${crypto.randomUUID()}` })
    closeAll.push(close)
    return createHttpBackend({ apiUrl: url, operationsPerSecond: Infinity })
  },
}

describe.each(Object.entries(forms))('the back-end %s', (_name, start) => {
  let backend: Backend

  beforeAll(async () => {
    backend = await start()
    await backend.initialize()
  })

  const logIn = async ({ email, password } = demoDriver) => {
    const install = await backend.createAppInstall('com.example', 'Phone')
    return backend.login(install, email, password)
  }

  test('one phone at a time holds the driver', async () => {
    const install = await backend.createAppInstall('com.example', 'Phone')
    const other = await backend.createAppInstall('com.example', 'Tablet')
    const email = 'ann@korvanta.example'
    await backend.createAccount(install, email, 'secret-1')
    await expect(backend.createAccount(other, email, 'secret-1')).rejects.toMatchObject({
      code: BackendError.NodeAlreadyExists,
    })
    await expect(backend.login(install, email, 'secret-2')).rejects.toMatchObject({
      code: BackendError.InvalidUserCredentials,
    })

    const first = await backend.login(install, email, 'secret-1')
    const second = await backend.login(other, email, 'secret-1')
    await backend.lockDriverToAppInstall(first.accessToken)
    // Whoever logs in again after a failure still holds it.
    await backend.lockDriverToAppInstall(first.accessToken)
    const lockError = { code: BackendError.DriverLockError }
    await expect(backend.lockDriverToAppInstall(second.accessToken)).rejects.toMatchObject(
      lockError,
    )
    expect(await backend.getDailyLogs(first.accessToken)).toEqual({
      logs: [],
      isLockedToAppInstall: true,
    })

    await backend.lockDriverToAppInstall(second.accessToken, true)
    expect(await backend.getDailyLogs(first.accessToken)).toMatchObject({
      isLockedToAppInstall: false,
    })
    await expect(backend.updateDailyLogs(first.accessToken, [], [], null)).rejects.toMatchObject(
      lockError,
    )
    await expect(backend.unlockDriverFromAppInstall(first.accessToken)).rejects.toMatchObject(
      lockError,
    )
    const { version } = await backend.unlockDriverFromAppInstall(second.accessToken)
    const { driver } = await backend.getDriverInfo(first.accessToken, { driverId: first.id })
    expect(driver).toMatchObject({ version, locked_to_app_install: null })
  })

  test('the ready driver has a week of logs', async () => {
    const { accessToken, id } = await logIn()
    const { driver, carrier } = await backend.getDriverInfo(accessToken, { driverId: id })
    expect(driver).toMatchObject({ email: demoDriver.email, first_name: 'Dana' })
    expect(carrier).toMatchObject({ name: 'Prairie Lantern Freight' })
    const { logs } = await backend.getDailyLogs(accessToken, 16, 0)
    const records = logs.map(log => DailyLog.fromBackend(log))
    expect(records.map(log => log.isSigned)).toEqual([true, true, true, true, true, true, false])
  })
})
