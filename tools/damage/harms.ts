import { readFileSync, writeFileSync } from 'node:fs'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { changeRows, databasePath } from 'simulation/testing/damage'
import { corruptResponse, refuse } from 'simulation/testing/faults'
import type { Random } from 'simulation/testing/random'
import { moveClock } from '../phones/moveClock'
import type { PhoneProcess } from '../phones/PhoneProcess'

export interface World {
  phone: PhoneProcess
  /** Where the phone keeps its data. */
  folder: string
  backend: BackendServer
  random: Random
  round: number
  /** How many times the driver has tried to change the duty status. */
  changes: number
  /** Why the latest change was refused. */
  refusal?: string
  /** How many minutes the scenario's time is ahead of this machine. */
  minutes: number
  /** The operations that the phone has sent to the backend, as they appear in its requests. */
  asked: Set<string>
}

/** Something that was done while the phone was off. */
export interface Harm {
  name: string
  /** Environment variables for the next start of the phone. */
  environment?: Record<string, string>
  /** True if the harm ends before the phone is online again. */
  isOffline?: boolean
  /** Repairs the harm while the phone is running. */
  repair?: () => unknown
}

export type HarmKind = keyof typeof harms

const pageSize = 4096

export const harms = {
  page({ folder, random }: World): Harm {
    const path = databasePath(folder)
    const bytes = readFileSync(path)
    const page = random.number(0, bytes.length / pageSize - 1)
    bytes.fill(0, pageSize * page, pageSize * (page + 1))
    writeFileSync(path, bytes)
    return { name: `page ${page + 1} of ${bytes.length / pageSize} is empty` }
  },

  cut({ folder, random }: World): Harm {
    const path = databasePath(folder)
    const bytes = readFileSync(path)
    const size = random.number(0, bytes.length - 1)
    writeFileSync(path, bytes.subarray(0, size))
    return { name: `the file ends at ${size} of ${bytes.length} bytes` }
  },

  async row({ folder, random }) {
    const [table, columns] = random.pick(Object.entries(damagedColumns))
    const column = random.pick(columns)
    const value = random.pick(['{', 'x', ''])
    const sql = `UPDATE ${table} SET ${column} = '${value}' WHERE rowid =
      (SELECT rowid FROM ${table} ORDER BY rowid DESC LIMIT 1
        OFFSET ${random.number(0, 3)} % (SELECT count(*) FROM ${table}))`
    await changeRows(folder, 'PRAGMA foreign_keys=0', sql)
    return { name: sql }
  },

  async disk(world) {
    const { phone, folder, random } = world
    const environment = { IS_DISK_FULL: 'yes' }
    // This removes unused pages. The changes below fill the space within the other pages, too.
    await changeRows(folder, 'VACUUM')
    await phone.start({ ...environment, CLOCK_MINUTES: `${world.minutes}` })
    while (await record(world));
    await phone.kill()
    const hours = random.pick([0, 10, 30])
    world.minutes += 60 * hours
    moveClock(world.minutes)
    const name = `the disk is full, ${hours} hours later`
    return { name, environment, repair: () => phone.tell('freeDisk') }
  },

  clock(world) {
    const lead = world.random.pick([world.random.number(-30, 30), world.random.number(-3000, 3000)])
    const wrong = world.minutes + lead
    return {
      name: `the clock is ${lead} minutes ahead`,
      environment: { CLOCK_MINUTES: `${wrong}` },
      isOffline: true,
      repair() {
        // If a change is far ahead, nothing can be recorded until then, so the driver waits.
        if (lead > 30) world.minutes = wrong
        moveClock(world.minutes)
        return world.phone.tell('moveClock', world.minutes)
      },
    }
  },

  refusal(world) {
    const operation = pickOperation(world)
    const code = world.random.pick(['InternalError', 'ValidationError', 'NodeNotFound'])
    return {
      name: `the back-end answers ${code} to ${operation.slice(0, 150)}`,
      repair: refuse(world.backend, operation, code),
    }
  },

  nonsense(world) {
    const operation = pickOperation(world)
    return {
      name: `the back-end answers nonsense to ${operation.slice(0, 150)}`,
      repair: corruptResponse(world.backend, operation, data => spoil(data, world.random)),
    }
  },
} satisfies Record<string, (world: World) => Harm | Promise<Harm>>

/** Columns that can't hold arbitrary text. */
const damagedColumns = {
  dailyLog: ['date', 'startTime', 'eldEvents', 'driver', 'sourceSequenceNo', 'maxEldSequenceNo'],
  dailyLogEvent: ['date', 'payload', 'createdAt'],
  user: ['version', 'dirtyFields', 'carrierId', 'savedDevices'],
  carrier: ['version', 'featureFlags'],
  appState: ['value'],
}

/** Changes the driver's duty status. Returns the note of the change, or undefined if it failed. */
export async function record(world: World) {
  const answer = await world.phone.tell('changeStatus', ++world.changes)
  world.refusal = answer?.error
  return answer?.result as string | undefined
}

/** Picks another operation in each round. */
const pickOperation = ({ asked, round }: World) => [...asked][round % asked.size]

/** Replaces one value, at any depth, with something else. */
export function spoil(data: Record<string, unknown>, random: Random) {
  const keys = Object.keys(data)
  if (keys.length === 0) return
  const key = random.pick(keys)
  const value = data[key]
  if (value && typeof value === 'object' && random.number(0, 4) > 0) {
    spoil(value as Record<string, unknown>, random)
  } else {
    data[key] = random.pick([null, '', 'x', -1, {}, []])
  }
}
