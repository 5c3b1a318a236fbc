/*
 * Checks what becomes of drives, signatures, trailers and event numbers when a driver moves
 * between two phones. The tests on drives and signatures begin with one phone offline and a login
 * on the other, those on trailers and numbers use offline edits or faults. They move a shared
 * clock, act on the phones and then read a phone's state or the server's records. The order of
 * logins, syncs and network switches makes up each case, so moving one of these lines changes what
 * is tested.
 */
import { addLocalUnidentifiedEvents, processChangeRequest } from 'app/actions/changeRequests'
import { editHeaderFields } from 'app/actions/dailyLog'
import { describeLostChanges, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { EventTypes } from 'app/models/log/dailyLogConstants'
import { ChangeRequests, ELDEvents } from 'app/models/ModelRegistry'
import { findDemoDriver } from 'simulation/backend/seed'
import { vehicle } from 'simulation/testing/changeRequests'
import { holdClock } from 'simulation/testing/clock'
import { corruptLogs, refuse } from 'simulation/testing/faults'
import { work } from 'simulation/testing/notes'
import { logIn, startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import {
  changeStatusOn,
  getSentLogs,
  leave,
  loseDriver,
  type Phone,
  record,
  returnTo,
  sign,
  startTwoPhones,
} from 'simulation/testing/twoPhones'
import { expect, test, vi } from 'vitest'

const { AssignLocalEldEvents } = ChangeRequests

const date = '2026-03-04'
const setTime = (time: string) => vi.setSystemTime(Date.parse(`${time}:00-06:00`))

/**
 * Starts the phone in the truck, which goes offline. The driver then logs in on another phone, too.
 */
async function startInTwoPlaces(time: string) {
  holdClock(`${time}:00-06:00`)
  const phone = await startLoggedInPhone()
  // Syncs while there is still a connection. What this phone does later stays unknown to the
  // server until a test turns the network on again.
  await phone.dispatch(forceSync())
  phone.network.isOff = true
  // The minutes before and after the second login keep the events of the two phones apart. With a
  // start at 20:00, the other login comes at 20:01 and the test goes on at 20:02.
  vi.setSystemTime(Date.now() + 60_000)
  const other = await startPhoneOf(phone.server)
  await logIn(other)
  await other.dispatch(forceSync())
  vi.setSystemTime(Date.now() + 60_000)
  return { phone, other }
}

/** Returns the driver's duty statuses of the day, for example "3@09:00". */
const getStatuses = ({ getState }: Phone, day: string) =>
  getState()
    .dailyLogs.byDate[day].activeEldEvents.filter(({ eventType }) => eventType === 1)
    .map(({ eventCode, eventDateTime }) => {
      // In early March, Chicago has the same offset as `setTime`, -06:00, so the times read here
      // match those that the tests set.
      const time = eventDateTime.toZonedDateTimeISO('America/Chicago').toPlainTime()
      return `${eventCode}@${time.toString({ smallestUnit: 'minute' })}`
    })

/**
 * Undefined means that the driver isn't asked. One test relies on this, while those that accept
 * the drive need a request.
 */
const findQuestion = ({ getState }: Phone) =>
  getState().changeRequests.all.find(request => request instanceof AssignLocalEldEvents)

// The second column has the statuses that the phone shows after its return but before the driver
// answers. Only what the driver entered is there, so the automatic end of the drive is missing in
// the first row.
test.each<[string, string[], (phone: Phone) => Promise<unknown>]>([
  ['the module ends it', [], (phone: Phone) => record(phone, 4, 'halt')],
  ['the driver ends it', ['4@09:00'], (phone: Phone) => work(phone, 'halt')],
  ['nothing ends it', [], async () => {}],
])(
  'the driver is asked about a drive that was recorded while logged in elsewhere: %s',
  async (_, own, end) => {
    const { phone } = await startInTwoPlaces(`${date}T20:00`)
    setTime('2026-03-05T07:00')
    await record(phone, 3, 'drive')
    setTime('2026-03-05T09:00')
    await end(phone)
    phone.network.isOff = false
    await returnTo(phone)
    expect(getStatuses(phone, '2026-03-05')).toEqual(own)
    expect(await phone.dispatch(describeLostChanges())).toBe('')

    await phone.dispatch(
      processChangeRequest({ request: findQuestion(phone)!, status: 'ACCEPTED' }),
    )
    expect(getStatuses(phone, '2026-03-05')).toContain('3@07:00')
    const { activeEldEvents, currentDutyStatus } = phone.getState().dailyLogs.today!
    // Holds for every row, so accepting must also end the drive that nothing has ended.
    expect(currentDutyStatus).toBe(4)
    expect(activeEldEvents.filter(({ annotation }) => annotation === 'drive')).toHaveLength(1)
  },
)

test('accepted driving is followed by the rest that the driver has chosen on another phone', async () => {
  const { phone, other } = await startInTwoPlaces(`${date}T20:00`)
  setTime('2026-03-05T07:00')
  await record(phone, 3, 'drive')
  // One minute before the recorded end at 09:00. The rest is expected to begin at 09:00 instead,
  // where it replaces the automatic status 4.
  setTime('2026-03-05T08:59')
  await work(other, 'rest', 1)
  await other.dispatch(forceSync())
  setTime('2026-03-05T09:00')
  await record(phone, 4, 'halt')
  phone.network.isOff = false
  await returnTo(phone)
  await phone.dispatch(processChangeRequest({ request: findQuestion(phone)!, status: 'ACCEPTED' }))
  expect(getStatuses(phone, '2026-03-05')).toEqual(['3@07:00', '1@09:00'])
  const { activeEldEvents } = phone.getState().dailyLogs.today!
  expect(activeEldEvents.map(({ annotation }) => annotation)).toContain('rest')
})

test("driving that may be someone else's leaves the entries from the other phone alone", async () => {
  const { phone, other } = await startInTwoPlaces(`${date}T20:00`)
  setTime('2026-03-05T07:00')
  await record(phone, 3, 'drive')
  setTime('2026-03-05T08:00')
  // Falls into the middle of the recorded drive. As the driver hasn't accepted that drive, this
  // entry is expected to keep its time, unlike the rest in the previous test.
  await work(other, 'rest', 2)
  await other.dispatch(forceSync())
  setTime('2026-03-05T09:00')
  await work(phone, 'halt')
  phone.network.isOff = false
  await returnTo(phone)
  expect(getStatuses(phone, '2026-03-05')).toEqual(['2@08:00', '4@09:00'])
})

test('a drive counts without a question if the driver used this phone before it', async () => {
  const { phone } = await startInTwoPlaces(`${date}T20:00`)
  setTime('2026-03-05T06:00')
  // Comes after the login on the other phone, so it shows that the driver is back at this one
  // before the drive begins. Without it, the drive would lead to a question, as in the first test.
  await work(phone, 'inspection')
  setTime('2026-03-05T07:00')
  await record(phone, 3, 'drive')
  setTime('2026-03-05T09:00')
  await record(phone, 4, 'halt')
  phone.network.isOff = false
  await returnTo(phone)
  expect(getStatuses(phone, '2026-03-05')).toEqual(['4@06:00', '3@07:00', '4@09:00'])
  expect(findQuestion(phone)).toBeUndefined()
  expect(await phone.dispatch(describeLostChanges())).toBe('')
})

test('driving that a phone has found can be assumed, even if the driver was elsewhere by then', async () => {
  const { phone } = await startInTwoPlaces(`${date}T08:00`)
  const eldEvents = [
    [3, '08:30'],
    [4, '11:00'],
  ].map(([eventCode, time]) => {
    const eventDateTime = Temporal.Instant.from(`${date}T${time}-06:00`)
    // `Number` is needed for the types only, as the mixed pairs above are inferred as arrays of
    // string or number.
    const values = { eventCode: Number(eventCode), eventDateTime, eventRecordOrigin: 1 }
    return new ELDEvents.DutyStatusChange({ ...values, isUnidentified: true })
  })
  setTime(`${date}T12:00`)
  const payload = new AssignLocalEldEvents.Payload({ vehicle, eldEvents })
  const found = new AssignLocalEldEvents({ date, payload })
  await phone.dispatch(addLocalUnidentifiedEvents([found]))
  phone.network.isOff = false
  await returnTo(phone)
  await phone.dispatch(processChangeRequest({ request: findQuestion(phone)!, status: 'ACCEPTED' }))
  expect(getStatuses(phone, date).slice(-2)).toEqual(['3@08:30', '4@11:00'])
})

test('a phone that loses the driver to another one leaves a signed day unchanged', async () => {
  const { phone, other } = await startInTwoPlaces(`${date}T17:00`)
  phone.network.isOff = false
  await loseDriver(phone)
  setTime('2026-03-05T06:00')
  await other.dispatch(forceSync())
  await sign(other, date)
  await other.dispatch(markUserAsLoggedOut())
  await logIn(phone)
  expect(phone.getState().dailyLogs.byDate[date].isSigned).toBe(true)
})

test.each([
  ['counts even if the driver was logged in elsewhere', false],
  ['does not count if the driver is asked about a drive on that day', true],
])('a signature %s', async (_, hasDriven) => {
  const { phone, other } = await startInTwoPlaces(`${date}T17:00`)
  if (hasDriven) {
    // Recorded at 17:02, after the login on the other phone at 17:01, which is why the driver is
    // asked about it.
    await record(phone, 3, 'drive')
    setTime(`${date}T18:00`)
    await record(phone, 4, 'halt')
  } else await other.dispatch(markUserAsLoggedOut())
  setTime('2026-03-05T06:00')
  await work(phone, 'note 1')
  await sign(phone, date)
  phone.network.isOff = false
  await returnTo(phone)
  expect(phone.getState().dailyLogs.byDate[date].isSigned).toBe(!hasDriven)
  const lost = await phone.dispatch(describeLostChanges())
  expect(lost.includes('• Signature of March 4')).toBe(hasDriven)
})

/** Changes the trailer while the phone is offline. */
async function changeTrailer(phone: Phone, trailerInfo: string) {
  const { dispatch, getState, network } = phone
  network.isOff = true
  await dispatch(editHeaderFields(getState().dailyLogs.today!.date, { trailerInfo }))
  await leave(phone)
  network.isOff = false
}

test('the latest trailer stays, even if the day started with another one', async () => {
  const { phone, other, server } = await startTwoPhonesAt(`${date}T08:00`)
  await logIn(phone)
  await changeTrailer(phone, 'T-1')
  setTime('2026-03-05T08:00')
  await logIn(other)
  await changeTrailer(other, 'T-2')
  setTime('2026-03-05T09:00')
  // This phone still has 'T-1' for the first day, while 'T-2' waits on the other one. Each day
  // must end up with its own trailer.
  await logIn(phone)
  await phone.dispatch(markUserAsLoggedOut())
  await logIn(other)
  await other.dispatch(forceSync())
  const trailers = getSentLogs(server).map(log => log.trailerInfo)
  expect(trailers.slice(-2)).toEqual(['T-1', 'T-2'])
  expect(await other.dispatch(describeLostChanges())).toBe('')
})

test('a trailer stays if the previous day arrives before another phone is used', async () => {
  const { phone, server } = await startTwoPhonesAt(`${date}T08:00`)
  setTime('2026-03-05T08:00')
  const stopFault = corruptLogs(server)
  const other = await startPhoneOf(server)
  await logIn(other)
  await other.dispatch(forceSync())
  await other.dispatch(editHeaderFields('2026-03-05', { trailerInfo: 'T-1' }))
  // From here on the logs can be read again, but uploads are refused. The next sync thus brings
  // the previous day while the new trailer stays on the phone.
  stopFault()
  const stopUploadFault = refuse(server, 'update_daily_logs', 'InternalError')
  await other.dispatch(forceSync()).catch(() => {})
  // Proves that the previous day has arrived although the upload was refused. Otherwise the rest
  // would test a different case.
  expect(other.getState().dailyLogs.awaitedDays).toEqual([])
  await leave(other)
  stopUploadFault()
  setTime('2026-03-05T09:00')
  await changeStatusOn(phone, 'note 1')
  await logIn(other)
  await other.dispatch(forceSync())
  expect(getSentLogs(server).at(-1)!.trailerInfo).toBe('T-1')
})

/**
 * The tests above can use this constant because their callbacks run only after the whole module
 * has been evaluated.
 */
const startTwoPhonesAt = (time: string) => {
  holdClock(`${time}:00-06:00`)
  return startTwoPhones()
}

test('no two ELD events are uploaded with the same number, even if a log was unreadable', async () => {
  const { phone, server } = await startTwoPhonesAt(`${date}T08:00`)
  const stopFault = corruptLogs(server)
  const other = await startPhoneOf(server)
  await logIn(other)
  await work(other, 'note 1', 1)
  // This changes another day, which is uploaded.
  const { all } = other.getState().dailyLogs
  await other.dispatch(editHeaderFields(all.at(-2)!.date, { trailerInfo: 'T-9' }))
  // The sync may fail while logs are unreadable. The test goes on either way, as only the numbers
  // count.
  await other.dispatch(forceSync()).catch(() => {})
  await leave(other)
  stopFault()
  await logIn(phone)
  await work(phone, 'note 2', 2)
  await phone.dispatch(markUserAsLoggedOut())
  await logIn(other)
  await other.dispatch(forceSync())

  interface Sent {
    type: string
    payload: { sequence_no: number }
  }
  const { id } = findDemoDriver(server.db)
  const events = (await server.db.readAppended(`dailyLogEvents-${id}`)) as Sent[]
  const numbers = events
    .filter(({ type }) => type === EventTypes.ADD_ELD_EVENT)
    .map(({ payload }) => payload.sequence_no)
  // A `Set` keeps the first of equal numbers, so 5, 6, 6 would be compared with 5, 6 and fail. The
  // order of the numbers doesn't matter.
  expect(numbers).toEqual([...new Set(numbers)])
})
