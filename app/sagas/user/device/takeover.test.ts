import { refreshApprovedCarriers } from 'app/actions/carrierSelection'
import { isStatusChange } from 'app/models/log/dailyLogUtils'
import { BackendServer } from 'simulation/backend/BackendServer'
import { createDataFolder, startApplication } from 'simulation/testing/application'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { connectModule } from 'simulation/testing/connectModule'
import { createClientOf, logIn } from 'simulation/testing/office'
import { makeFast } from 'simulation/testing/startInTruck'
import { createDevices } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'

test('driving and miles stay complete if two phones die while driving, even over midnight', async () => {
  startClock('2024-01-15T23:00-06:00')
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  const truck = new Truck([{ minutes: 30 }, { minutes: 120, speed: 88 }], Date.now())
  const module = new PtModule(truck)
  const advanceTimeTo = (time: string) =>
    advanceTime({ milliseconds: Date.parse(time) - Date.now() })
  const driveUntil = async (death: string, next: string) => {
    const services = { backend: createClientOf(server), devices: createDevices(module) }
    const app = startApplication(services)
    await app.hasStarted()
    const phone = { ...app, ...app.services }
    await makeFast(phone)
    await logIn(phone)
    await phone.dispatch(refreshApprovedCarriers())
    await connectModule(phone)
    await advanceTimeTo(death)
    await app.end()
    await advanceTimeTo(next)
    return app.getState().dailyLogs.all.slice(-2)
  }
  await driveUntil('2024-01-16T00:20-06:00', '2024-01-16T00:25-06:00')
  await driveUntil('2024-01-16T00:45-06:00', '2024-01-16T00:50-06:00')
  const logs = await driveUntil('2024-01-16T01:10-06:00', '2024-01-16T01:11-06:00')

  const statuses = logs.flatMap(log => log.activeEldEvents).filter(isStatusChange)
  const times = statuses.map(({ eventCode, eventDateTime }) => {
    const time = eventDateTime.toZonedDateTimeISO('America/Chicago').toPlainTime()
    return `${time.toString({ smallestUnit: 'minute' })} ${eventCode}`
  })
  expect(times).toEqual(['23:30 3', '00:20 4', '00:20 3', '00:45 4', '00:45 3'])
  // Up to the last event, the truck drove for an hour and a quarter at 88 km/h.
  const miles = logs.map(log => log.getMilesDriven()).reduce((a, b) => a + b)
  expect(miles).toBeCloseTo(68.4, -1)
})
