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

const toTime = (time: string) => Temporal.Instant.from(`2026-03-${time}-06:00`)
const advanceTimeTo = (time: string) => vi.setSystemTime(toTime(time).epochMilliseconds)

const [offDuty, driving, onDuty] = [1, 3, 4]
const [normal, conveyance, yardMove] = [0, 1, 2]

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
      const values = { eventRecordOrigin: 2, latitude: 'M', longitude: 'M' }
      if (useType !== undefined) {
        const change = {
          eventCode: useType,
          eventDateTime: eventDateTime.subtract({ milliseconds: 100 }),
        }
        updater.addEldEvent(date, new ELDEvents.UseTypeChange({ ...values, ...change }))
      }
      updater.addEldEvent(
        date,
        new ELDEvents.DutyStatusChange({ ...values, eventCode, eventDateTime }),
      )
    }),
  )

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
  holdClock('2026-03-04T17:00:00-06:00')
  const tablet = await startLoggedInPhone()
  const { network, server } = tablet
  await tablet.dispatch(forceSync())
  network.isOff = true
  const phone = await startPhoneOf(server)
  await work(tablet, phone)
  await phone.dispatch(forceSync())
  network.isOff = false
  advanceTimeTo('05T14:00:00')
  await returnTo(tablet)

  const log = getSentLogs(server).at(-1)!
  const statuses = ['08:59', '09:01', '10:59', '11:01'].map(minute => {
    const time = toTime(`05T${minute}:00`)
    return mapDutyStatus(log.getDutyStatusAt(time), log.getUseTypeAt(time))
  })
  expect(statuses).toEqual(['onDuty', 'driving', 'driving', 'onDuty'])
  expect(await tablet.dispatch(describeLostChanges())).toBe('')
})
