import { refreshApprovedCarriers } from 'app/actions/carrierSelection'
import { addEldEvent } from 'app/actions/dailyLog'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { markUserAsLoggedOut } from 'app/actions/profile'
import {
  editDutyStatusEvent,
  initializeDutyStatusEvents,
  setLogDate,
  updateDailyLogEvents,
} from 'app/actions/reviewLog'
import { forceSync } from 'app/actions/sync'
import { addWizard } from 'app/actions/wizard'
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { convertDailyLog, type DutyStatusEvent, isStatusChange } from 'app/models/log/dailyLogUtils'
import { EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { type DailyLog, ELDEvents } from 'app/models/ModelRegistry'
import type { ActionContext } from 'app/types'
import { BackendServer } from 'simulation/backend/BackendServer'
import { createDataFolder, startApplication } from 'simulation/testing/application'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { connectModule } from 'simulation/testing/connectModule'
import { createClientOf, logIn } from 'simulation/testing/office'
import { makeFast } from 'simulation/testing/startInTruck'
import { createDevices } from 'simulation/testing/truck'
import { loseDriver } from 'simulation/testing/twoPhones'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'

/** Starts a truck, and an office for the driver's phones. */
async function startTruck(time: string, legs: readonly Leg[]) {
  startClock(time)
  const server = new BackendServer(`${createDataFolder()}/backend`)
  await server.initialize()
  const module = new PtModule(new Truck(legs, Date.now()))
  /** Starts a new phone in the truck, and logs the driver in. */
  const startPhone = async (email?: string) => {
    const services = { backend: createClientOf(server), devices: createDevices(module) }
    const app = startApplication(services)
    await app.hasStarted()
    const phone = { ...app, ...app.services }
    await makeFast(phone)
    await logIn(phone, email)
    await phone.dispatch(refreshApprovedCarriers())
    return phone
  }
  return { module, startPhone }
}

const advanceTimeTo = (time: string) => advanceTime({ milliseconds: Date.parse(time) - Date.now() })

/** Returns the times and codes of status changes, such as "08:05 3". */
const listStatuses = (logs: readonly DailyLog[]) =>
  logs
    .flatMap(log => log.activeEldEvents)
    .filter(isStatusChange)
    .map(({ eventCode, eventDateTime }) => {
      const time = eventDateTime.toZonedDateTimeISO('America/Chicago').toPlainTime()
      return `${time.toString({ smallestUnit: 'minute' })} ${eventCode}`
    })

test('driving and miles stay complete if two phones die while driving, even over midnight', async () => {
  const legs = [{ minutes: 30 }, { minutes: 120, speed: 88 }]
  const { startPhone } = await startTruck('2024-01-15T23:00-06:00', legs)
  const driveUntil = async (death: string, next: string) => {
    const phone = await startPhone()
    await connectModule(phone)
    await advanceTimeTo(death)
    await phone.end()
    await advanceTimeTo(next)
    return phone.getState().dailyLogs.all.slice(-2)
  }
  await driveUntil('2024-01-16T00:20-06:00', '2024-01-16T00:25-06:00')
  await driveUntil('2024-01-16T00:45-06:00', '2024-01-16T00:50-06:00')
  const logs = await driveUntil('2024-01-16T01:10-06:00', '2024-01-16T01:11-06:00')

  expect(listStatuses(logs)).toEqual(['23:30 3', '00:20 4', '00:20 3', '00:45 4', '00:45 3'])
  // Up to the last event, the truck drove for an hour and a quarter at 88 km/h.
  const miles = logs.map(log => log.getMilesDriven()).reduce((a, b) => a + b)
  expect(miles).toBeCloseTo(68.4, -1)
})

const morning = [{ minutes: 5 }, { minutes: 45, speed: 88 }, { minutes: 60 }]

test('miles stay complete if the driver logs out while driving and continues with another phone', async () => {
  const { startPhone } = await startTruck('2024-01-15T08:00-06:00', morning)
  const tablet = await startPhone()
  await connectModule(tablet)
  await advanceTimeTo('2024-01-15T08:40:30-06:00')
  await tablet.dispatch(markUserAsLoggedOut())
  const phone = await startPhone()
  await connectModule(phone)
  await advanceTimeTo('2024-01-15T09:00-06:00')
  const { today } = phone.getState().dailyLogs
  expect(listStatuses([today!])).toEqual(['08:05 3', '08:50 4'])
  expect(today!.getMilesDriven()).toBeCloseTo(41, -1)
})

test('a drive continues with the next phone if the module stored its start, and the first phone dies', async () => {
  const { module, startPhone } = await startTruck('2024-01-15T08:00-06:00', morning)
  const first = await startPhone()
  await connectModule(first)
  await advanceTimeTo('2024-01-15T08:04:57-06:00')
  module.fallSilent(8000)
  await advanceTimeTo('2024-01-15T08:31:30-06:00')
  await first.end()
  await advanceTime({ minutes: 2 })
  const second = await startPhone()
  await connectModule(second)
  await advanceTimeTo('2024-01-15T09:00-06:00')
  const { today } = second.getState().dailyLogs
  expect(listStatuses([today!])).toEqual(['08:05 3', '08:31 4', '08:31 3', '08:50 4'])
  expect(today!.activeEldEvents.at(-1)).toMatchObject({ tripVehicleMiles: 41 })
  expect(today!.getMilesDriven()).toBeCloseTo(41, -1)
})

test('miles that a co-driver drives in the meantime do not count', async () => {
  const drive = { minutes: 20, speed: 88 }
  const legs = [
    { minutes: 5 },
    drive,
    { minutes: 5 },
    drive,
    { minutes: 5 },
    drive,
    { minutes: 60 },
  ]
  const { startPhone } = await startTruck('2024-01-15T08:00-06:00', legs)
  const phone = await startPhone()
  await connectModule(phone)
  await advanceTimeTo('2024-01-15T08:24-06:00')
  await phone.dispatch(markUserAsLoggedOut())
  await advanceTimeTo('2024-01-15T08:27-06:00')
  const other = await startPhone('codriver@korvanta.example')
  await connectModule(other)
  await advanceTimeTo('2024-01-15T08:53-06:00')
  await other.dispatch(markUserAsLoggedOut())
  await logIn(phone)
  await advanceTimeTo('2024-01-15T09:30-06:00')
  const { today } = phone.getState().dailyLogs
  expect(listStatuses([today!])).toEqual(['08:05 3', '08:23 4', '08:55 3', '09:15 4'])
  expect(today!.getMilesDriven()).toBeCloseTo(36, -1)
})

test.each([
  ['while the truck is moving', '08:40:30', false, '08:40 4'],
  ['while the connection to the module is lost', '08:40:30', true, '08:40 4'],
  ['right after the truck has stopped', '08:52', false, '08:50 4'],
])(
  'a drive ends at the right time if the driver logs in on another phone %s',
  async (_, time, isLost, end) => {
    const { module, startPhone } = await startTruck('2024-01-15T08:00-06:00', morning)
    const tablet = await startPhone()
    await connectModule(tablet)
    await advanceTimeTo(`2024-01-15T${time}-06:00`)
    if (isLost) {
      module.loseLink(600_000)
      await advanceTime({ seconds: 10 })
    }

    const phone = await startPhone()
    await loseDriver(tablet)
    await phone.dispatch(markUserAsLoggedOut())
    await logIn(tablet)
    await tablet.dispatch(forceSync())
    const statuses = listStatuses([tablet.getState().dailyLogs.today!])
    expect(statuses.slice(0, 2)).toEqual(['08:05 3', end])
  },
)

test.each([
  ['before', ['08:05 3', '08:52 1']],
  ['after', ['08:05 3', '08:52 4', '08:53 1']],
])(
  'a phone corrects the guessed end of a drive if the driver takes a break %s the tablet notices the change',
  async (order, expected) => {
    const { startPhone } = await startTruck('2024-01-15T08:00-06:00', morning)
    const tablet = await startPhone()
    await connectModule(tablet)
    await advanceTimeTo('2024-01-15T08:52-06:00')

    const phone = await startPhone()
    if (order === 'after') {
      await loseDriver(tablet)
      await advanceTime({ minutes: 1 })
    }
    await phone.dispatch(setCurrentDutyStatus(1, true, 'Lunch', 'Depot'))
    await advanceTime({ minutes: 5 })
    await loseDriver(tablet)
    await connectModule(phone)
    await advanceTime({ minutes: 1 })
    expect(listStatuses([phone.getState().dailyLogs.today!])).toEqual(expected)
  },
)

test('driving that the driver has entered on a new phone stays if the module disproves the guessed end', async () => {
  const { startPhone } = await startTruck('2024-01-15T08:00-06:00', morning)
  const tablet = await startPhone()
  await connectModule(tablet)
  await advanceTimeTo('2024-01-15T08:20-06:00')
  await tablet.end()
  await advanceTimeTo('2024-01-15T09:00-06:00')

  const phone = await startPhone()
  const enter = (time: string, eventCode: number) => {
    const eventDateTime = Temporal.Instant.from(`2024-01-15T${time}-06:00`)
    const { DriverEdit: eventRecordOrigin } = EventRecordOrigin
    const event = new ELDEvents.DutyStatusChange({ eventCode, eventDateTime, eventRecordOrigin })
    return phone.dispatch(addEldEvent(event, '2024-01-15'))
  }
  await enter('08:10', 3)
  await enter('08:50', 1)
  await connectModule(phone)
  await advanceTime({ minutes: 1 })
  expect(listStatuses([phone.getState().dailyLogs.today!])).toEqual([
    '08:05 3',
    '08:10 3',
    '08:50 1',
  ])
})

/** Changes the latest entry of today's log, as the driver does in the log's editor. */
async function correctLatestEntry(
  { dispatch, getState }: Pick<ActionContext, 'dispatch' | 'getState'>,
  changes: Partial<DutyStatusEvent>,
) {
  const log = getState().dailyLogs.today!
  dispatch(addWizard('reviewLog'))
  dispatch(setLogDate(log.date))
  dispatch(initializeDutyStatusEvents(convertDailyLog(log).dutyStatusEvents))
  const entry = getState().wizard.reviewLog!.dutyStatusEvents.at(-1)!
  dispatch(editDutyStatusEvent({ ...entry, ...changes }))
  await dispatch(updateDailyLogEvents())
}

test.each([
  ['the status', 'tablet', { dutyStatus: DutyStatus.OffDuty }, '08:50 1'],
  ['the status', 'phone', { dutyStatus: DutyStatus.OffDuty }, '08:52 1'],
  ['the notes', 'phone', { notes: 'Lunch' }, '08:52 4'],
])(
  'a recorded drive keeps its end if the driver has corrected %s of the guessed end and continues with the %s',
  async (_, next, changes, end) => {
    const { startPhone } = await startTruck('2024-01-15T08:00-06:00', morning)
    const tablet = await startPhone()
    await connectModule(tablet)
    await advanceTimeTo('2024-01-15T08:52-06:00')

    const phone = await startPhone()
    await correctLatestEntry(phone, changes)
    await loseDriver(tablet)
    if (next === 'phone') await connectModule(phone)
    else {
      await phone.dispatch(markUserAsLoggedOut())
      await logIn(tablet)
      await tablet.dispatch(forceSync())
    }
    await advanceTime({ minutes: 1 })
    const { today } = (next === 'phone' ? phone : tablet).getState().dailyLogs
    expect(listStatuses([today!])).toEqual(['08:05 3', end])
  },
)
