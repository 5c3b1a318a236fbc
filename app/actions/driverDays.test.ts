/*
 * Plays long random sequences of driver, ELD and carrier actions on a simulated log book and then
 * checks the whole book. Each round moves the faked clock, sometimes lets a new day begin, and
 * dispatches one entry of a list of actions. The entries read the book's current state, so what
 * one round leaves behind, such as a connected vehicle, decides what later rounds can do.
 */
import { MaxEditableDays } from 'app/models/log/dailyLogConstants'
import { ChangeRequests, Device, ELDEvents, Vehicle } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { checkLogBook } from 'simulation/testing/checkLogBook'
import { type LogBook, openLogBook } from 'simulation/testing/logBook'
import { createRandom, type Random } from 'simulation/testing/random'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  addLocalUnidentifiedEvents,
  maybeCreateEditEldEventChangeRequest,
  processChangeRequest,
} from './changeRequests'
import { addCurrentVehicle, disconnectCurrentVehicle, maybeRotateDailyLog } from './dailyLog'
import { certifyDailyLog, setCurrentDutyStatus, setCurrentUseType } from './eld'
import { SET_CARRIER, SET_USER } from './profile/types'
import { setVehicle } from './vehicle'
import { updateHOS } from './violations'

// Only `Date` is faked. Real timers keep running, so awaited work inside the actions can still
// finish.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
})

// Whatever a driver does, each day must start, and no record may be refused.
test.each([1, 2, 3, 4])('random weeks of a driver result in valid logs, seed %d', async seed => {
  const random = createRandom(seed * 1000)
  vi.setSystemTime('2024-03-06T08:00:00-06:00')
  const book = await openLogBook({ startTime: random.pick(['00:00:00', '23:00:00']) })
  const { dispatch, getLogs, getState } = book
  const user = getState().user!.clone({ dutyCycleType: '70/8', vehicleType: 'property' })
  dispatch({ type: SET_USER, user })
  // The loop reads the end of the last log, so a log must exist before the first round.
  await dispatch(maybeRotateDailyLog())
  for (let round = 0; round < 120; round++) {
    const minutes = random.pick([0.01, 1, 20, 60, 300, 900])
    // When the draw below is 0, the clock jumps to within two seconds of the last log's end. This
    // may set it back, because rounds without a rotation can leave the time past that end.
    const midnight = getLogs().at(-1)!.endTime.epochMilliseconds + random.number(-2, 2) * 1000
    vi.setSystemTime(random.number(0, 9) ? Date.now() + minutes * 60_000 : midnight)
    if (random.number(0, 1)) await dispatch(maybeRotateDailyLog())
    const action = random.pick(possibleActions)(book, random)
    if (action) await dispatch(action)
  }
  await checkLogBook(book)

  // The first update may still record something. The second finds nothing new, so it must not use
  // up a sequence number.
  await dispatch(updateHOS())
  const { maxSequenceNo } = getState().dailyLogs
  await dispatch(updateHOS())
  expect(getState().dailyLogs.maxSequenceNo).toBe(maxSequenceNo)
})

type DriverAction = (book: LogBook, random: Random) => AsyncAction<unknown> | undefined

const now = () => Temporal.Now.instant()
const otherTruck = { vehicleType: 'searched', vehicle: new Vehicle({ vin: 'OTHER' }) } as const

const changeStatus: DriverAction = (_, random) =>
  // The ELD module has its own clock.
  setCurrentDutyStatus(
    random.number(1, 4),
    false,
    null,
    null,
    now().add({ seconds: random.number(-60, 20) }),
  )

/**
 * The plain status change fills 3 of the 12 entries to be drawn more often. Adding or moving an
 * entry changes the sequence that a seed plays.
 */
const possibleActions: DriverAction[] = [
  changeStatus,
  changeStatus,
  changeStatus,
  (_, random) => setCurrentDutyStatus(random.number(1, 4), true, null, 'Depot', null, otherTruck),
  (_, random) => setCurrentUseType(random.number(0, 2), random.pick([null, 1, 4]), true),
  ({ getLogs }, random) =>
    certifyDailyLog(random.pick(getLogs().slice(-MaxEditableDays)).date, 'signature', otherTruck),
  ({ dispatch, getState }) => {
    const vehicle = new Vehicle({ id: 1, vin: 'VIN', vehicleMiles: 1000, tripVehicleMiles: 0 })
    dispatch(setVehicle(vehicle))
    const device = { ...getState().device, connectedTo: new Device({ connectedAt: now() }) }
    return addCurrentVehicle({ vehicle, device })
  },
  ({ getState }) => {
    const { vehicle } = getState()
    return vehicle?.instanceId ? disconnectCurrentVehicle(now(), vehicle) : undefined
  },
  ({ dispatch, getState }, random) => {
    const timezone = random.pick(['America/Chicago', 'US/Pacific', 'America/New_York'])
    const startTime = random.pick(['00:00:00', '23:00:00'])
    // The new zone can move an instant to another date: 00:30 in Chicago is 22:30 of the day
    // before in US/Pacific.
    dispatch({ type: SET_CARRIER, carrier: getState().carrier!.clone({ timezone, startTime }) })
    return undefined
  },
  ({ getLogs }, random) => {
    const { date, eldEvents } = random.pick(getLogs().slice(-MaxEditableDays))
    const edit = { sequence_no: eldEvents[0]?.sequenceNo, event_code: 1, event_type: 1 }
    const id = crypto.randomUUID()
    // A day without events has nothing to edit, so this returns undefined and the round dispatches
    // nothing.
    return eldEvents[0] && maybeCreateEditEldEventChangeRequest(date, id, 1, null, null, edit)
  },
  () => {
    // Code 3 begins 60 * (5 - 3) = 120 minutes ago and code 4 begins 60 minutes ago, which makes
    // one hour of driving.
    const events = [3, 4].map(
      eventCode =>
        new ELDEvents.DutyStatusChange({
          eventCode,
          eventDateTime: now().subtract({ minutes: 60 * (5 - eventCode) }),
          eventRecordOrigin: 1,
        }),
    )
    const { AssignLocalEldEvents } = ChangeRequests
    const payload = new AssignLocalEldEvents.Payload({ eldEvents: events })
    return addLocalUnidentifiedEvents([new AssignLocalEldEvents({ payload })])
  },
  ({ getLogs, getState }, random) => {
    const [firstEditable] = getLogs().slice(-MaxEditableDays)
    const request = getState().changeRequests.all.find(
      ({ date, isClosed }) => !isClosed && date! >= firstEditable.date,
    )
    if (!request) return undefined
    const status = random.pick(['ACCEPTED', 'REJECTED'])
    const answer = processChangeRequest({ request, status })
    // A refusal with one of these messages is a valid outcome. Any other error fails the `expect`
    // and with it the test.
    return context =>
      answer(context).catch(error => expect(error.message).toMatch(/Cannot accept|invalid/))
  },
]
