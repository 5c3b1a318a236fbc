import { Model } from 'app/models/RecordBase'
import { TripWorkflowWaypointLocation } from 'app/models/tripWorkflow/TripWorkflowWaypoint'
import type { Page } from 'playwright-core'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { findDemoDriver } from 'simulation/backend/seed'
import { followRoad } from 'simulation/truck/followRoad'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { findStore } from '../../../e2e/appStore'
import { chooseModule, drive } from '../../../e2e/steps'
import { listen } from '../../simulator/listen'
import { openBrowser } from '../openBrowser'
import { writeFullLogs } from '../sync'
import { createLongPlan } from '../trips'

export const pastDays = 350
export const messageCount = 5000

export type LoadedPhone = Awaited<ReturnType<typeof openLoadedPhone>>

const interstate = await followRoad(
  [
    { latitude: 39.0997, longitude: -94.5786 },
    { latitude: 46.7833, longitude: -92.1066 },
  ],
  [{ minutes: 600, speed: 95 }],
)
/** The drive to the trip's destination, ten hours away. */
export const routeNorth = interstate.legs

/** Opens a phone with all that a driver may have: old logs, a trip, many messages and a module. */
export async function openLoadedPhone() {
  const { db, logs } = await writeFullLogs(pastDays)
  // Leave out today, which is yet to come.
  logs.pop()
  const { source_sequence_no: sequence_no } = logs.at(-1)!
  const tables = ['dailyLog', 'dailyLogEvent'].map(async table => {
    const sql = `SELECT * FROM ${table} WHERE date < @date`
    return [table, (await db.dispatch(tx => tx.executeSql(sql, [logs[0].date]))).rows] as const
  })
  const past = await Promise.all(tables)
  await db.close()

  let truck = new Truck([{ minutes: 60 }], Date.now(), interstate.start)
  const module = new PtModule(truck)
  const simulator = await listen({ modules: [module] })
  const phone = await openBrowser({
    logs: { logs, sequence_no },
    // Only developers can use the simulator.
    settings: { APPDEBUG: 'yes' },
    prepare,
    // As on a phone, the page doesn't draw the map itself or copy its frames.
    args: ['--use-angle=swiftshader', '--ignore-gpu-blocklist'],
  })
  const { page } = phone
  const { press } = drive(page)
  await page.context().grantPermissions(['geolocation'])
  await page.context().addInitScript(muteConsole)
  await page.evaluate(
    host => localStorage.setItem('eldSimHost', host),
    `localhost:${simulator.port}`,
  )

  await addRows(page, past)
  await page.reload()
  await chooseModule(page, 'T-1')

  await press('REVIEW YOUR TRIP')
  await press('START TRIP')
  await press('BACK')
  await press('START DRIVING')

  return {
    ...phone,
    module,
    /** Starts a drive at the truck's current position. */
    drive(...legs: Leg[]) {
      const { time, ...reading } = truck.read(Date.now())
      truck = new Truck(legs, time, reading)
      module.enter(truck)
    },
    /** Lets the phone receive messages that were written while it was offline. */
    receiveMessages: (page: Page) => receiveMessages(phone.backend, page),
    async close() {
      await phone.close()
      await simulator.close()
    },
  }
}

async function prepare({ chat, db, office }: BackendServer) {
  const driver = findDemoDriver(db)
  const plan = createLongPlan()
  const tasks = plan.tasks.filter(task => task.atWaypointIds.length > 0)
  const location = new TripWorkflowWaypointLocation({ latitude: 46.7833, longitude: -92.1066 })
  const waypoints = plan.waypoints.map(waypoint => waypoint.clone({ location }))
  const { version: _, ...payload } = Model.serialize(plan.clone({ tasks, waypoints })) as {
    version: number
  }
  await office.dispatchTrip({ driver_email: driver.email, payload })

  await chat.load()
  // Otherwise, the dispatcher answers.
  chat.isDispatcherQuiet = true
}

async function receiveMessages({ chat, db }: BackendServer, page: Page) {
  await chat.load()
  const channel = chat.getChannelsOf(findDemoDriver(db).id)[0]
  const store = await findStore(page)
  const waitFor = (least: number) =>
    page.waitForFunction(
      ([{ getState }, sid, least]) =>
        getState().messages.chatChannels.some(
          ({ chatChannel, channelMessages }) =>
            chatChannel.twilioSid === sid && channelMessages.length >= least,
        ),
      [store, channel.id, least] as const,
      { timeout: 120_000 },
    )
  // The phone only downloads the latest messages of a channel that it doesn't know yet.
  await waitFor(1)
  const authors = channel.members.map(({ identity }) => identity)
  for (let index = 0; index < messageCount; index++) {
    const text = `Message ${index} ${'the gate at the north side is closed until noon '.repeat(index % 7)}`
    chat.write(channel, authors[(index >> 1) % authors.length], text)
  }
  await db.save()
  await waitFor(messageCount)
}

type Rows = readonly Record<string, unknown>[]

/** Adds rows of earlier days, in the format in which the phone stores its own. */
async function addRows(page: Page, tables: readonly (readonly [string, Rows])[]) {
  const store = await findStore(page)
  for (const [table, rows] of tables) {
    const names = Object.keys(rows[0]).filter(name => name !== 'id')
    const values = names.map(name => `json_extract(value, '$.${name}')`)
    const sql = `INSERT INTO ${table}(${names}) SELECT ${values} FROM json_each(@rows)`
    await store.evaluate(
      ({ dispatch }, [sql, rows]) =>
        dispatch(({ db }) => db.dispatch(tx => tx.executeSql(sql, [rows]))),
      [sql, JSON.stringify(rows)] as const,
    )
  }
}

/** In a driver's build, the app hardly writes to the console. */
function muteConsole() {
  for (const name of ['debug', 'log', 'info'] as const) console[name] = () => {}
}
