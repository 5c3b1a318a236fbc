/*
 * Disturbs a phone or the backend while a driver keeps logs. Each entry gets a phone, the game and
 * a number, and derives its choices from that number, so that a game can be repeated. Entries that
 * strike in the middle of work get the work and the step from pickWork and hand both to the phone.
 * Backend faults share game.stopFault, which holds the repair of the current fault.
 */
import { describeError } from 'app/core/errors'
import { demoDriver, findDemoDriver } from 'simulation/backend/seed'
import { getSentLogs } from 'simulation/testing/twoPhones'
import { vi } from 'vitest'
import { deeds } from './deeds'
import { damages, harms } from './harms'
import type { LogPhone } from './LogPhone'
import type { Game } from './playGame'

/** The timezones that the carrier may have. */
export const timezones = ['US/Central', 'US/Eastern', 'US/Pacific']

/** What else happens to a phone or the backend. Some functions return a description. */
export const incidents = {
  logIn: phone => phone.logIn(),
  logOut: phone => phone.logOut(),
  sync: phone => phone.sync(),
  async loseNetwork({ network }) {
    network.isOff = true
  },
  async findNetwork({ network }) {
    network.isOff = false
  },
  restart: phone => phone.restart(),
  /** The phone loses power while it's working. */
  async die(phone, _, value) {
    const { name, steps, work } = pickWork(phone, value)
    await phone.dieDuring(work, steps)
    return `in step ${steps} of ${name}`
  },
  async enterMeanwhile(phone, { diary }, value) {
    if (!phone.hasDriver) return 'nothing'
    const steps = value % 60
    // A refused entry becomes part of the returned text instead of making the whole incident fail.
    const enter = () => phone.do(app => deeds.work(app, diary, value)).catch(describeError)
    const text = await phone.interrupt(() => phone.sync(), steps, enter)
    return `${text} in step ${steps}`
  },
  async passMidnight(phone, _, value) {
    const { name, steps, work } = pickWork(phone, value)
    const midnight = Temporal.Now.zonedDateTimeISO('America/Chicago').add({ days: 1 }).startOfDay()
    vi.setSystemTime(midnight.epochMilliseconds - 20_000)
    // The work starts 20 seconds before midnight in Chicago. The jump of 40 seconds at the chosen
    // step takes the rest of it into the next day.
    await phone.interrupt(work, steps, () => vi.setSystemTime(Date.now() + 40_000))
    return `in step ${steps} of ${name}`
  },
  /** Another phone of the driver is busy at the same time. */
  async meet(phone, { phones }, value) {
    const { name, steps, work } = pickWork(phone, value)
    // Phone numbers start at 1 and indexes at 0, so this is the next phone, and the last is
    // followed by the first: of two phones, number 2 gets index 0.
    const other = phones[phone.number % phones.length]
    // Without the shift, both phones would always do the same kind of work.
    const { name: otherName, work: otherWork } = pickWork(other, value >> 3)
    await phone.interrupt(work, steps, () => otherWork().catch(() => {}))
    return `phone ${other.number}: ${otherName} in step ${steps} of ${name}`
  },
  async changeLogDays(_, { server }, value) {
    const { db } = server
    const carrier = db.carriers.get(findDemoDriver(db).carrier_id)!
    const start_time_of_day = ['00:00:00', '02:00:00', '12:00:00'][value % 3]
    // The shift varies the timezone apart from the start of the day: 6 gives 00:00:00 and
    // US/Eastern, 3 gives 00:00:00 and US/Central.
    const timezone = timezones[(value >> 2) % 3]
    db.carriers.save({ ...carrier, start_time_of_day, timezone, version: carrier.version + 1 })
    return `${start_time_of_day} ${timezone}`
  },
  async moveClock(phone, _, value) {
    // From -10 to 10; 25 gives -6, a clock that is behind.
    const minutes = (value % 21) - 10
    phone.moveClock(minutes)
    return `${minutes} minutes ahead`
  },
  async damage(phone, _, value) {
    const name = pickName(damages, value)
    await phone.restart(damages[name])
    return name
  },
  /** Only one fault at a time, because a repair restores how the backend answered before. */
  async harmBackend(_, game, value) {
    const name = pickName(harms, value)
    game.stopFault()
    game.stopFault = harms[name](game.server, value)
    return name
  },
  async stopBackendFault(_, game) {
    game.stopFault()
    // The repair is used up, and playGame calls stopFault once more at the end.
    game.stopFault = () => {}
  },
  async requestChange(_, { diary, server }, value) {
    const log = getSentLogs(server).at(-1)!
    const { date } = log
    const ask = (type: string, payload: object) =>
      server.office.requestChange({ driver_email: demoDriver.email, date, type, payload })
    const event = log.activeEldEvents.find(({ annotation }) => annotation?.startsWith('note'))
    // Odd values edit the header, and so do even ones if the last log has no active event with a
    // note. Only the other branch takes a new note from the diary.
    if (!event || value % 2) {
      await ask('EDIT_HEADER_FIELD', { field: 'shipping_info', value: `BOL ${value}` })
      return date
    }
    const annotation = diary.nextNote()
    const { sequenceNo: sequence_no } = event
    await ask('EDIT_ELD_EVENT', { eld_event: { sequence_no, event_code: 1, annotation } })
    return `${event.annotation} to ${annotation}`
  },
} satisfies Record<string, (phone: LogPhone, game: Game, value: number) => Promise<unknown>>

const works = {
  sync: phone => phone.sync(),
  logIn: phone => phone.logIn(),
  logOut: phone => phone.logOut(),
} satisfies Record<string, (phone: LogPhone) => Promise<unknown>>

/** Picks some work for a phone, and the step at which something else happens. */
function pickWork(phone: LogPhone, value: number) {
  const name = pickName(works, value)
  return { name, steps: Math.floor(value / 7) % 40, work: () => works[name](phone) }
}

/**
 * Goes by the order of the keys, so adding or moving a choice changes what a seed plays. The value
 * must be a whole number from 0 up.
 */
function pickName<T extends object>(choices: T, value: number) {
  const names = Object.keys(choices) as (keyof T & string)[]
  return names[value % names.length]
}
