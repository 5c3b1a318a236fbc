import { recordStatus } from 'app/actions/eld'
import { configureCategories } from 'app/core/logging'
import { EventRecordStatus, EventType } from 'app/models/log/eldEventCodes'
import type { Services, State } from 'app/types'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, type Reading, Truck } from 'simulation/truck/Truck'
import { expect, vi } from 'vitest'
import { advanceTime, startClock } from './clock'
import { connectModule } from './connectModule'
import { startPhone, startPhoneWithDriver } from './phone'
import { createDevices } from './truck'

const statuses = {
  'off duty': { dutyStatus: 1, useType: 0 },
  'on duty': { dutyStatus: 4, useType: 0 },
  'personal conveyance': { dutyStatus: 1, useType: 1 },
  'yard move': { dutyStatus: 4, useType: 2 },
}

/**
 * Connects the driver's phone to the module of a truck, which then drives the legs. The test takes
 * place on a morning in Chicago. The truck's clock may be late.
 */
export async function startInTruck(
  time: string,
  legs: readonly Leg[],
  { secondsLate = 0, others = [], start, firmware, services }: Surroundings = {},
) {
  const lateMs = 1000 * secondsLate
  const truck = new Truck(legs, toMs(time) - lateMs, start)
  const module = new PtModule(truck, { firmware })
  module.enter(truck, lateMs)
  const phone = await startNear(time, () => createDevices(module, ...others), undefined, services)
  return { ...phone, module }
}

interface Surroundings {
  secondsLate?: number
  /** The modules of other trucks nearby. */
  others?: readonly PtModule[]
  /** The truck's first readings, such as its position. */
  start?: Partial<Reading>
  /** The firmware of the truck's module. */
  firmware?: string
  services?: Partial<Services>
}

/** Connects the driver's phone to any module. The VIN is for trucks that don't report their own. */
export async function startNear(
  time: string,
  createPhoneDevices: () => Services['devices'],
  typedVin?: string,
  services?: Partial<Services>,
) {
  // Start early, because the time that connecting takes on this clock varies.
  startClock(new Date(toMs(time) - 3_600_000).toISOString())
  const phone = await startPhoneWithDriver({ devices: createPhoneDevices(), ...services })
  await makeFast(phone)
  await connectModule(phone, typedVin)
  await advanceTime({ seconds: 30 })
  vi.setSystemTime(toMs(time))
  return { ...phone, ...follow(phone) }
}

type Phone = Awaited<ReturnType<typeof startPhone>>

/** Starts the phone again after its app has ended. */
export async function startAgain(
  { folder }: { folder: string },
  module: PtModule,
  services: Partial<Services> = {},
) {
  const phone = await startPhone(folder, { devices: createDevices(module), ...services })
  await makeFast(phone)
  return { ...phone, ...follow(phone), module }
}

/** Speeds up the disk. Otherwise, hours of driving would take minutes. */
export async function makeFast({ db }: Pick<Phone, 'db'>) {
  configureCategories({})
  // This fails during a transaction, so try again.
  const speedUp = () => db.executeSql('PRAGMA synchronous=OFF').then(() => true)
  await expect.poll(() => speedUp().catch(() => false)).toBe(true)
}

const follow = ({ dispatch, getState }: Phone) => ({
  advanceTimeTo: (time: string) => advanceTime({ milliseconds: toMs(time) - Date.now() }),
  choose: (status: keyof typeof statuses) =>
    dispatch(recordStatus(statuses[status], 'chosen', 'Depot')),
  getEvents: () => describeEvents(getState()),
})

const toMs = (time: string) => Date.parse(`2024-01-15T${time}-06:00`)

const names: Record<number, Record<number, string>> = {
  [EventType.DutyStatusChange]: { 1: 'off duty', 3: 'driving', 4: 'on duty' },
  [EventType.IntermediateLog]: { 1: 'position', 2: 'rough position' },
  [EventType.UseTypeChange]: { 0: 'normal', 1: 'private', 2: 'yard' },
  [EventType.EngineStartStop]: { 1: 'engine on', 2: 'engine on', 3: 'engine off', 4: 'engine off' },
}

/** Describes today's events. Inactive events are in brackets, and proposed ones have a "?". */
function describeEvents({ dailyLogs }: State) {
  const { timezone, eldEvents } = dailyLogs.today!
  return eldEvents
    .filter(({ eventType }) => names[eventType!])
    .map(({ eventType, eventCode, eventDateTime, eventRecordStatus, isUnidentified }) => {
      const time = eventDateTime.toZonedDateTimeISO(timezone).toPlainTime()
      const name = `${names[eventType!][eventCode]}${isUnidentified ? '?' : ''}`
      const isActive = eventRecordStatus === EventRecordStatus.Active
      return `${time.toString({ smallestUnit: 'minute' })} ${isActive ? name : `(${name})`}`
    })
}
