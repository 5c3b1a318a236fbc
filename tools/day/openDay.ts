import { BackendServer } from 'simulation/backend/BackendServer'
import { createDataFolder } from 'simulation/testing/application'
import { pass, startClock } from 'simulation/testing/clock'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, type Reading, Truck } from 'simulation/truck/Truck'
import { DriversPhone } from './DriversPhone'
import { separatePhones, within } from './separatePhones'

export type Day = Awaited<ReturnType<typeof openDay>>

/** Before dawn: a truck with its engine off, a back-end, and two drivers with a phone each. */
export async function openDay(legs: readonly Leg[], start: Partial<Reading>) {
  startClock('2024-01-15T04:30-06:00')
  separatePhones()
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  server.db.changeRequests.load([])
  await server.office.setDispatcher({ is_quiet: true })
  const answer = server.answer.bind(server)
  server.answer = request => within(undefined, () => answer(request))

  const truck = new Truck(legs, toMs(300), start)
  const module = new PtModule(truck, { streamMs: 5000 })
  const [driver, coDriver] = ['driver', 'codriver'].map(
    name => new DriversPhone(`${name}@korvanta.example`, server, module),
  )
  return {
    server,
    office: server.office,
    truck,
    module,
    driver,
    coDriver,
    /** Up to so many minutes after midnight. */
    passTo: (minute: number) => pass({ milliseconds: Math.max(0, toMs(minute) - Date.now()) }),
  }
}

const toMs = (minute: number) => Date.parse('2024-01-15T00:00-06:00') + Math.round(60_000 * minute)
