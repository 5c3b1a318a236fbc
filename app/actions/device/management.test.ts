/*
 * Plays a truck's day against a phone whose driver connects the module before the truck has a
 * number. `connectWithoutNumber` sets the scene, `giveNumber` completes it at a time that each
 * test chooses, and `findEvents` turns the log into short strings to compare. The tests cover lost
 * links, restarts and drives that began before the number was known.
 */
import { connectEldDevice } from 'app/actions/connectEld'
import { setCmvPowerUnitNumber, syncVehicle } from 'app/actions/vehicle'
import { EventType } from 'app/models/log/eldEventCodes'
import type { State } from 'app/types'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { makeFast, startAgain } from 'simulation/testing/startInTruck'
import { createDevices, findModule } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'
import { activateForVehicle, startManagementMode } from '.'

test('a module reconnects even if the screen for connecting modules is left open', async () => {
  const phone = await connectWithoutNumber()
  await giveNumber(phone)
  await advanceTime({ minutes: 25 })
  // The link is lost at about 08:25, in the middle of the first drive. The driving status from
  // 08:20 must still be the last event after the module is back.
  phone.module.loseLink(10_000)
  await advanceTime({ minutes: 1 })
  expect(phone.getState().device).toMatchObject({ isStreaming: true, autoConnect: true })
  expect(findEvents(phone.getState()).at(-1)).toBe('08:20 status 3')

  // The flag that blocks automatic connection is set when the app ends, and it must not keep the
  // module away after the next start.
  phone.dispatch(startManagementMode())
  await phone.end()
  const { getState } = await startAgain(phone, phone.module)
  await advanceTime({ minutes: 1 })
  expect(getState().device.isStreaming).toBe(true)
})

// `activateForVehicle` hasn't run here, so it hasn't called `keepModule`. The management flag
// therefore stays set, and the list of modules to connect stays empty.
test("a lost module whose truck has no number yet doesn't reconnect without the driver", async () => {
  const { getState, module } = await connectWithoutNumber()
  module.loseLink(5000)
  await advanceTime({ minutes: 1 })
  const { autoConnectDevices, autoConnectFlags, connectedTo } = getState().device
  expect({ autoConnectDevices, autoConnectFlags, connectedTo }).toEqual({
    autoConnectDevices: [],
    autoConnectFlags: { management: true },
    connectedTo: null,
  })
})

// With 0 the number is known before the engine starts. With 150 it arrives at about 10:30, during
// the long drive, and the earlier events must still appear with their own times.
test.each([0, 150])(
  'a drive is recorded completely if the truck gets its number after %s minutes',
  async minutes => {
    const phone = await connectWithoutNumber()
    await advanceTime({ minutes })
    await giveNumber(phone)
    await advanceTime({ minutes: 200 - minutes })
    // The legs add up to these times: the engine starts after 10 minutes and the truck moves after
    // 20. The stop from 08:30 to 08:32 is too short to change the status, while the one from 08:42
    // to 09:02 does. The long drive gets a position every hour until it ends at 11:12.
    expect(findEvents(phone.getState())).toEqual([
      '08:10 engine 1',
      '08:20 status 3',
      '08:42 status 4',
      '09:02 status 3',
      '10:02 position 1',
      '11:02 position 1',
      '11:12 status 4',
    ])
  },
)

test('miles before midnight are recorded even if the truck gets its number after midnight', async () => {
  const phone = await connectWithoutNumber('23:00')
  await advanceTime({ minutes: 70 })
  await giveNumber(phone)
  await advanceTime({ minutes: 1 })
  // The last log belongs to the new day, so the one before it is checked. It covers the drives
  // from 23:20 to 23:30 and from 23:32 to 23:42. The third drive starts at 00:02.
  expect(phone.getState().dailyLogs.all.at(-2)!.getMilesDriven()).toBe(11)
})

/** Starts a phone whose driver has connected the module of an unknown truck. */
async function connectWithoutNumber(time = '08:00') {
  startClock(`2024-01-15T${time}-06:00`)
  const legs = [
    { minutes: 10, isEngineRunning: false },
    { minutes: 10 },
    { minutes: 10, speed: 50 },
    { minutes: 2 },
    { minutes: 10, speed: 50 },
    { minutes: 20 },
    { minutes: 130, speed: 50 },
    { minutes: 60 },
  ]
  const module = new PtModule(new Truck(legs, Date.now()))
  const phone = await startPhoneWithDriver({ devices: createDevices(module) })
  await makeFast(phone)
  phone.dispatch(startManagementMode())
  const found = await runTimersUntil(findModule(phone.devices))
  await runTimersUntil(phone.dispatch(connectEldDevice(found)))
  return { ...phone, module }
}

async function giveNumber({ dispatch }: Awaited<ReturnType<typeof connectWithoutNumber>>) {
  // The number has to be set and synced first, because `activateForVehicle` starts the recording
  // for the truck as it's known by then.
  dispatch(setCmvPowerUnitNumber('T-1'))
  await runTimersUntil(dispatch(syncVehicle()))
  await runTimersUntil(dispatch(activateForVehicle()))
}

const kinds: Record<number, string> = {
  [EventType.DutyStatusChange]: 'status',
  [EventType.IntermediateLog]: 'position',
  [EventType.EngineStartStop]: 'engine',
}

function findEvents({ dailyLogs }: State) {
  const { eldEvents, timezone } = dailyLogs.today!
  return eldEvents.flatMap(({ eventCode, eventDateTime, eventType }) => {
    const time = eventDateTime.toZonedDateTimeISO(timezone).toPlainTime()
    const kind = kinds[eventType!]
    // An event of another type gives an empty array, which `flatMap` drops. The time is cut to the
    // minute, not rounded, so 08:10:45 becomes 08:10.
    return kind ? [`${time.toString({ smallestUnit: 'minute' })} ${kind} ${eventCode}`] : []
  })
}
