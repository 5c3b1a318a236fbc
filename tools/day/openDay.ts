import { BackendServer } from 'simulation/backend/BackendServer'
import { createDataFolder } from 'simulation/testing/application'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, type Reading, Truck } from 'simulation/truck/Truck'
import { DriversPhone } from './DriversPhone'
import { separatePhones, within } from './separatePhones'

export type Day = Awaited<ReturnType<typeof openDay>>

/** Prepares a truck with its engine off, a backend, and two drivers with a phone each. */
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
  const module = new PtModule(truck, { streamMs: 4000 })
  const [driver, coDriver] = ['driver', 'codriver'].map(
    name => new DriversPhone(`${name}@korvanta.example`, server, module),
  )
  const incidents: Incident[] = []
  const notes: string[] = []
  return {
    server,
    office: server.office,
    truck,
    module,
    driver,
    coDriver,
    /** Plans something that happens at its minute, whatever the drivers do. */
    plan: (minute: number, happen: Incident['happen']) => void incidents.push({ minute, happen }),
    /** Lets time pass until a number of minutes after midnight. */
    async advanceTimeTo(minute: number) {
      while (true) {
        const [next] = incidents.toSorted((a, b) => a.minute - b.minute)
        if (!next || next.minute > minute) break
        incidents.splice(incidents.indexOf(next), 1)
        await advanceTime({ milliseconds: Math.max(0, toMs(next.minute) - Date.now()) })
        await next.happen()
      }
      await advanceTime({ milliseconds: Math.max(0, toMs(minute) - Date.now()) })
    },
    /** Lets everything happen now that is still planned. */
    async settle() {
      for (const { happen } of incidents.splice(0)) await happen()
    },
    /** Adds a line with the time to the notes, which help to find out what went wrong. */
    note: (text: string) => void notes.push(`${new Date(Date.now()).toISOString()} ${text}`),
    notes,
    getMinute: () => (Date.now() - toMs(0)) / 60_000,
  }
}

interface Incident {
  /** Minutes after midnight. */
  minute: number
  happen: () => unknown
}

const toMs = (minute: number) => Date.parse('2024-01-15T00:00-06:00') + Math.round(60_000 * minute)
