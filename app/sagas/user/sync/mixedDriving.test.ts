/*
 * Lets one driver use an offline tablet and a phone of their own, merges both logs and checks the
 * duty status around a recorded drive. Each table row supplies only what happens on the devices,
 * while `merge` prepares them, runs that callback and returns the log that the server got last.
 * All steps share one held clock, which the callbacks move themselves. Entries for past times
 * leave it alone.
 */
import { updateDailyLogs } from 'app/actions/dailyLog'
import { recordStatus, setCurrentUseType } from 'app/actions/eld'
import { describeLostChanges } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { mapDutyStatus } from 'app/models/log/dailyLogUtils'
import { ELDEvents } from 'app/models/ModelRegistry'
import { holdClock } from 'simulation/testing/clock'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { getSentLogs, leave, type Phone, record, returnTo } from 'simulation/testing/twoPhones'
import { expect, test, vi } from 'vitest'

/**
 * Takes the day of March and the time, so that '05T09:00:20' becomes 15:00:20 UTC on March 5. The
 * fixed offset keeps the results independent of the machine's time zone.
 */
const toTime = (time: string) => Temporal.Instant.from(`2026-03-${time}-06:00`)
const advanceTimeTo = (time: string) => vi.setSystemTime(toTime(time).epochMilliseconds)

/**
 * These are codes of `DutyStatusChange`, and those on the next line are codes of `UseTypeChange`.
 * The values overlap: 1 is `offDuty` in one and `conveyance` in the other.
 */
const [offDuty, driving, onDuty] = [1, 3, 4]
const [normal, conveyance, yardMove] = [0, 1, 2]

/**
 * Passes no time, so the clock must be moved before the call. Without a use type it asks for
 * normal use, which is how a plain ON DUTY follows a yard move or personal conveyance in the rows
 * below.
 */
const choose = ({ dispatch }: Phone, dutyStatus: number, useType = normal) =>
  dispatch(recordStatus({ dutyStatus, useType }, 'chosen', 'Depot'))

/**
 * Adds a past duty status, as the driver does in the day's log. A change of use type comes 0.1 s
 * before it.
 */
const enter = ({ dispatch }: Phone, time: string, eventCode: number, useType?: number) =>
  dispatch(
    updateDailyLogs(updater => {
      const eventDateTime = toTime(time)
      const { date } = updater.getOrCreateDailyLogForTime(eventDateTime)
      const position = { latitude: 'M', longitude: 'M' }
      const values = { annotation: 'entered', eventDateTime, eventRecordOrigin: 2, ...position }
      // Compares with undefined because `normal` is 0. A plain truth test would skip the change
      // back to normal use that ends the entered personal conveyance at 11:00.
      if (useType !== undefined) {
        const change = new ELDEvents.UseTypeChange({ ...values, eventCode: useType })
        // For 10:30:00 this gives 10:29:59.9, so the use type already applies when the duty status
        // begins.
        const earlier = eventDateTime.subtract({ milliseconds: 100 })
        updater.addEldEvent(date, change.clone({ eventDateTime: earlier }))
      }
      updater.addEldEvent(date, new ELDEvents.DutyStatusChange({ ...values, eventCode }))
    }),
  )

/**
 * The 20 seconds put both ends between the minutes that the tests read: 08:59 is before the drive
 * and 09:01 in it, 10:59 is still in it and 11:01 after it. `onTheRoad` must not move the clock
 * past 11:00:20, as the halt would then set it back.
 */
async function drive(phone: Phone, onTheRoad = async () => {}) {
  advanceTimeTo('05T09:00:20')
  await record(phone, driving, 'drive')
  await onTheRoad()
  advanceTimeTo('05T11:00:20')
  await record(phone, onDuty, 'halt')
}

// The driver is logged in on the truck's tablet, which is offline. The phone is the driver's own.
test.each<[string, (tablet: Phone, phone: Phone) => Promise<unknown>]>([
  [
    'only the tablet knows about personal conveyance',
    async (tablet, phone) => {
      await choose(tablet, offDuty, conveyance)
      advanceTimeTo('05T08:00:00')
      await logIn(phone)
      await choose(phone, onDuty)
      await drive(phone)
    },
  ],
  [
    'only the tablet knows about a yard move',
    async (tablet, phone) => {
      await choose(tablet, onDuty, yardMove)
      advanceTimeTo('05T08:00:00')
      await logIn(phone)
      await choose(phone, onDuty)
      await drive(phone)
    },
  ],
  [
    'only the phone knows about personal conveyance',
    async (tablet, phone) => {
      await logIn(phone)
      await choose(phone, offDuty, conveyance)
      await phone.dispatch(forceSync())
      advanceTimeTo('05T08:00:00')
      await choose(tablet, onDuty)
      await drive(tablet)
    },
  ],
  [
    'personal conveyance ends on the tablet after a login on the phone',
    async (tablet, phone) => {
      await choose(tablet, offDuty, conveyance)
      advanceTimeTo('04T19:00:00')
      await logIn(phone)
      advanceTimeTo('05T08:00:00')
      await tablet.dispatch(setCurrentUseType(normal, null, false))
      advanceTimeTo('05T08:01:00')
      await choose(tablet, onDuty)
      await drive(tablet)
    },
  ],
  [
    'the driver logs in on the phone during a short stop',
    async (tablet, phone) => {
      advanceTimeTo('05T08:00:00')
      await choose(tablet, onDuty)
      await drive(tablet, async () => {
        advanceTimeTo('05T10:00:00')
        await logIn(phone)
      })
    },
  ],
  [
    'the driver enters the drive on the phone, but too short',
    async (tablet, phone) => {
      advanceTimeTo('05T08:00:00')
      await choose(tablet, onDuty)
      await drive(tablet)
      await leave(tablet)
      advanceTimeTo('05T12:00:00')
      await logIn(phone)
      // The entered drive ends at 10:50:00, although the recorded one lasts until 11:00:20. At
      // 10:59 the expected status is still driving, so the entry must not shorten the recording.
      await enter(phone, '05T09:00:00', driving)
      await enter(phone, '05T10:50:00', onDuty)
    },
  ],
  [
    'the driver enters personal conveyance on the phone for a part of it',
    async (tablet, phone) => {
      advanceTimeTo('05T08:00:00')
      await choose(tablet, onDuty)
      await drive(tablet)
      advanceTimeTo('05T12:00:00')
      await logIn(phone)
      await enter(phone, '05T10:30:00', offDuty, conveyance)
      await enter(phone, '05T11:00:00', onDuty, normal)
    },
  ],
  [
    'the driver enters the end of a yard move on the phone',
    async (tablet, phone) => {
      advanceTimeTo('05T08:00:20')
      await choose(tablet, onDuty, yardMove)
      advanceTimeTo('05T08:20:20')
      await choose(tablet, onDuty)
      await drive(tablet)
      await leave(tablet)
      advanceTimeTo('05T12:00:00')
      await logIn(phone)
      await enter(phone, '05T08:20:00', onDuty)
    },
  ],
])('a recorded drive keeps its start and end if %s', async (_, work) => {
  const { getStatuses, tablet } = await merge(work)
  const statuses = getStatuses('08:59', '09:01', '10:59', '11:01')
  expect(statuses).toEqual(['onDuty', 'driving', 'driving', 'onDuty'])
  expect(await tablet.dispatch(describeLostChanges())).toBe('')
})

// The tablet ends the drive with ON DUTY automatically.
test.each<[string, string[], (tablet: Phone, phone: Phone) => Promise<unknown>]>([
  [
    'OFF DUTY, if the driver entered it on the phone for when the truck was parked',
    ['driving', 'offDuty', 'offDuty'],
    async (tablet, phone) => {
      await drive(tablet)
      advanceTimeTo('05T13:00:00')
      await logIn(phone)
      // Lies 5 minutes and 20 seconds before the recorded end. Driving is expected at 10:58 all
      // the same, with OFF DUTY in place of the automatic ON DUTY by 11:01.
      await enter(phone, '05T10:55:00', offDuty)
    },
  ],
  [
    'ON DUTY, if the driver only entered the drive on the phone',
    ['driving', 'onDuty', 'onDuty'],
    async (tablet, phone) => {
      await drive(tablet)
      advanceTimeTo('05T13:00:00')
      await logIn(phone)
      await enter(phone, '05T09:05:00', driving)
    },
  ],
  [
    'ON DUTY, if the driver tapped OFF DUTY on the phone before the drive',
    ['driving', 'onDuty', 'onDuty'],
    async (tablet, phone) => {
      advanceTimeTo('05T08:00:00')
      await logIn(phone)
      await choose(phone, offDuty)
      advanceTimeTo('05T08:30:00')
      await choose(tablet, onDuty)
      await drive(tablet)
    },
  ],
  [
    'personal conveyance, if the driver tapped it on the phone before turning off the engine',
    ['driving', 'personalConveyance', 'onDuty'],
    async (tablet, phone) => {
      await drive(tablet, async () => {
        // Falls between the first minute read, 10:58, and the end of the drive at 11:00:20, so the
        // tap shows only at 11:01. The tablet's ON DUTY at 11:02:10 then decides the last read at
        // 11:03.
        advanceTimeTo('05T10:59:10')
        await logIn(phone)
        await choose(phone, offDuty, conveyance)
      })
      advanceTimeTo('05T11:02:10')
      await choose(tablet, onDuty)
    },
  ],
])('a recorded drive is followed by %s', async (_, expected, work) => {
  const { getStatuses } = await merge(work)
  expect(getStatuses('10:58', '11:01', '11:03')).toEqual(expected)
})

test("the driver's notes are kept if the status follows a recorded drive", async () => {
  const { log } = await merge(async (tablet, phone) => {
    await drive(tablet)
    advanceTimeTo('05T13:00:00')
    await logIn(phone)
    await enter(phone, '05T10:55:00', offDuty)
  })
  const entered = log.activeEldEvents.filter(({ annotation }) => annotation === 'entered')
  // The entry for 10:55:00 has moved to the second at which the recorded drive ends. Matching a
  // whole array also demands that it exists only once.
  expect(entered).toMatchObject([{ eventCode: offDuty, eventDateTime: toTime('05T11:00:20') }])
})

/** Lets the driver use both devices while the tablet is offline, and then merges their logs. */
async function merge(work: (tablet: Phone, phone: Phone) => Promise<unknown>) {
  holdClock('2026-03-04T17:00:00-06:00')
  const tablet = await startLoggedInPhone()
  const { network, server } = tablet
  await tablet.dispatch(forceSync())
  network.isOff = true
  const phone = await startPhoneOf(server)
  await work(tablet, phone)
  // The phone uploads first. The tablet comes back only afterwards and so has to merge its log
  // with entries that the server already has.
  await phone.dispatch(forceSync())
  network.isOff = false
  advanceTimeTo('05T14:00:00')
  await returnTo(tablet)

  const log = getSentLogs(server).at(-1)!
  const getStatuses = (...minutes: string[]) =>
    minutes.map(minute => {
      const time = toTime(`05T${minute}:00`)
      return mapDutyStatus(log.getDutyStatusAt(time), log.getUseTypeAt(time))
    })
  return { getStatuses, log, tablet }
}
