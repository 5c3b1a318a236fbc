import { recordStatus } from 'app/actions/eld'
import { configureCategories } from 'app/core/logging'
import { EventRecordStatus, EventType } from 'app/models/log/eldEventCodes'
import type { State } from 'app/types'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { vi } from 'vitest'
import { pass, startClock } from './clock'
import { connectModule } from './connectModule'
import { startPhone, startPhoneWithDriver } from './phone'
import { createDevices } from './truck'

const statuses = {
  'on duty': { dutyStatus: 4, useType: 0 },
  'personal conveyance': { dutyStatus: 1, useType: 1 },
  'yard move': { dutyStatus: 4, useType: 2 },
}

/**
 * For tests: it is a morning in Chicago, and a driver has connected the module of a truck. At the
 * given time it begins to play the legs. The truck's clock may be late.
 */
export async function startInTruck(
  time: string,
  legs: readonly Leg[],
  { secondsLate = 0, others = [] as PtModule[] } = {},
) {
  const startTime = Date.parse(at(time))
  const lateMs = 1000 * secondsLate
  const enter = (truckLegs: readonly Leg[]) =>
    module.enter(new Truck(truckLegs, Date.now() - lateMs), lateMs)

  // Nobody knows how long the connection takes by this clock.
  startClock(new Date(startTime - 3_600_000).toISOString())
  const module = new PtModule(new Truck([], Date.now()))
  enter([])
  const phone = await startPhoneWithDriver({ devices: createDevices(module, ...others) })
  // Else hours of driving would take minutes, most of them for the disk.
  configureCategories({})
  await phone.db.executeSql('PRAGMA synchronous=OFF')
  await connectModule(phone)
  await pass({ seconds: 30 })
  vi.setSystemTime(startTime)
  enter(legs)
  return { ...phone, ...follow(phone), module }
}

type Phone = Awaited<ReturnType<typeof startPhone>>

/** The same phone after its application has ended, by default next to the same module. */
export async function startAgain({ folder }: Phone, module: PtModule) {
  const phone = await startPhone(folder, { devices: createDevices(module) })
  return { ...phone, ...follow(phone), module }
}

const follow = ({ dispatch, getState }: Phone) => ({
  passTo: (time: string) => pass({ milliseconds: Date.parse(at(time)) - Date.now() }),
  choose: (status: keyof typeof statuses) =>
    dispatch(recordStatus(statuses[status], 'chosen', 'Depot')),
  getEvents: () => describeEvents(getState()),
})

const at = (time: string) => `2024-01-15T${time}-06:00`

const names: Record<number, Record<number, string>> = {
  [EventType.DutyStatusChange]: { 1: 'off duty', 3: 'driving', 4: 'on duty' },
  [EventType.IntermediateLog]: { 1: 'position', 2: 'rough position' },
  [EventType.UseTypeChange]: { 0: 'normal', 1: 'private', 2: 'yard' },
  [EventType.EngineStartStop]: { 1: 'engine on', 2: 'engine on', 3: 'engine off', 4: 'engine off' },
}

/** What drivers and modules have recorded today; inactive events in brackets. */
function describeEvents({ dailyLogs }: State) {
  const { timezone, eldEvents } = dailyLogs.today!
  return eldEvents
    .filter(({ eventType }) => names[eventType!])
    .map(({ eventType, eventCode, eventDateTime, eventRecordStatus }) => {
      const time = eventDateTime.toZonedDateTimeISO(timezone).toPlainTime()
      const name = names[eventType!][eventCode]
      const isActive = eventRecordStatus === EventRecordStatus.Active
      return `${time.toString({ smallestUnit: 'minute' })} ${isActive ? name : `(${name})`}`
    })
}
