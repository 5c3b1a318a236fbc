import { refreshApprovedCarriers } from 'app/actions/carrierSelection'
import { isStatusChange } from 'app/models/log/dailyLogUtils'
import { BackendServer } from 'simulation/backend/BackendServer'
import { createDataFolder, startApplication } from 'simulation/testing/application'
import { pass, startClock } from 'simulation/testing/clock'
import { connectModule } from 'simulation/testing/connectModule'
import { createClientOf, logIn } from 'simulation/testing/office'
import { makeFast } from 'simulation/testing/startInTruck'
import { createDevices } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'

test('two phones that die under way cost neither driving nor miles, also over midnight', async () => {
  startClock('2024-01-15T23:00-06:00')
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  const truck = new Truck([{ minutes: 30 }, { minutes: 120, speed: 88 }], Date.now())
  const module = new PtModule(truck)
  const driveOn = async (minutes: number) => {
    const services = { backend: createClientOf(server), devices: createDevices(module) }
    const app = startApplication(services)
    await app.hasStarted()
    const phone = { ...app, ...app.services }
    await makeFast(phone)
    await logIn(phone)
    await phone.dispatch(refreshApprovedCarriers())
    await connectModule(phone)
    await pass({ minutes })
    await app.end()
    await pass({ minutes: 5 })
    return app.getState().dailyLogs.all.slice(-2)
  }
  await driveOn(80)
  await driveOn(20)
  const logs = await driveOn(20)

  const events = logs.flatMap(log => log.activeEldEvents).filter(isStatusChange)
  const statuses = events.map(
    ({ eventCode, eventDateTime, totalVehicleMiles, tripVehicleMiles }) => {
      const time = eventDateTime.toZonedDateTimeISO('America/Chicago').toPlainTime()
      return [
        time.toString({ smallestUnit: 'minute' }),
        eventCode,
        totalVehicleMiles,
        tripVehicleMiles,
      ]
    },
  )
  expect(statuses).toEqual([
    ['23:30', 3, 125_041, 0],
    ['00:20', 4, 125_087, 46],
    ['00:20', 3, 125_087, 0],
    ['00:45', 4, 125_110, 23],
    ['00:45', 3, 125_110, 0],
  ])
})
