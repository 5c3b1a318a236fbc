/*
 * Applies random changes to a simulated log book and checks the logs at the end. Each round draws
 * a few entries from `possibleChanges` and runs them on one updater, so they succeed or fail
 * together. Now and then the logs are written to the database and loaded again, so that later
 * rounds continue from stored logs. The choices come from a generator made from the seed, and the
 * test's name shows which seed failed.
 */
import { DailyLogCoDriver } from 'app/models/log/DailyLogParts'
import { LogDate } from 'app/models/log/LogDate'
import { type DailyLog, DailyLogEvents, ELDEvents, Violation } from 'app/models/ModelRegistry'
import { saveDailyLog } from 'app/services/localStorage/dailyLogs'
import { checkLogBook } from 'simulation/testing/checkLogBook'
import { type LogBook, openLogBook } from 'simulation/testing/logBook'
import { createRandom, type Random } from 'simulation/testing/random'
import { expect, test } from 'vitest'
import { type DailyLogUpdater, loadDailyLog, updateDailyLogs } from '.'

const firstDate = '2024-03-04'

test.each([1, 2, 3, 4])('changes in any order result in valid logs, seed %d', async seed => {
  const random = createRandom(seed)
  const book = await openLogBook({ startTime: random.pick(['00:00:00', '05:00:00']) })
  // Most changes pick one of the existing logs, so there has to be one before the first round.
  await book.dispatch(updateDailyLogs(updater => updater.createDailyLog(firstDate)))

  for (let round = 0; round < 60; round++) {
    const before = book.getState().dailyLogs
    // The same change can be drawn more than once for a round.
    const changes = Array.from({ length: random.number(1, 4) }, () => random.pick(possibleChanges))
    const update = updateDailyLogs(updater => {
      for (const change of changes) change(updater, random)
    })
    // A refused change is an expected outcome, but only with one of these messages. Another error
    // fails the expectation inside the handler, and with it the test.
    await book.dispatch(update).catch(error => {
      // If a change doesn't fit the logs, all changes in its transaction are dropped.
      expect(error.message).toMatch(/cannot|could not|lock/)
      // `toBe` compares identity, so even an equal copy of the state would fail here. A dropped
      // transaction must leave the store untouched.
      expect(book.getState().dailyLogs).toBe(before)
    })
    // About one round in ten goes through the database.
    if (random.number(0, 9) === 0) await storeLogs(book)
  }

  await checkLogBook(book)
})

type ELDEventValues = Partial<ELDEvents.ELDEvent> & { eventDateTime: Temporal.Instant }
/**
 * The test's loop ignores the result and doesn't await it, so a change has to do its work
 * synchronously.
 */
type Change = (updater: DailyLogUpdater, random: Random) => unknown

/**
 * Repeated entries are weights. With 16 entries, a duty status is drawn 3 times in 16 and a
 * deletion 2 times in 16, which leaves enough events for the other changes to act on.
 */
const possibleChanges: Change[] = [
  (updater, random) => updater.getOrCreateDailyLogForDate(pickDate(random)),
  addDutyStatus,
  addDutyStatus,
  addDutyStatus,
  (updater, random) => {
    const { UseTypeChange } = ELDEvents
    addEvent(
      updater,
      random,
      values => new UseTypeChange({ ...values, eventCode: random.number(0, 2) }),
    )
  },
  (updater, random) => {
    const { DriverCertification } = ELDEvents
    addEvent(updater, random, values => new DriverCertification({ ...values, eventCode: 1 }))
  },
  (updater, random) => {
    const { Malfunction } = ELDEvents
    addEvent(
      updater,
      random,
      values =>
        new Malfunction({
          ...values,
          eventCode: random.number(1, 4),
          malfunctionDiagnosticCode: random.pick(['L', 'P', '3']),
        }),
    )
  },
  deleteEvent,
  deleteEvent,
  (updater, random) => {
    const { date } = random.pick(updater.dailyLogs)
    const { AddVehicle } = DailyLogEvents
    const payload = new AddVehicle.Payload({
      instanceId: updater.getNextVehicleInstanceId(date),
      vehicleVin: 'VIN',
      initialTripVehicleMiles: 0,
      initialTotalVehicleMiles: random.number(1000, 2000),
    })
    updater.addDailyLogEvent(new AddVehicle({ date, payload }))
  },
  (updater, random) => {
    const log = random.pick(updater.dailyLogs)
    const { DisconnectVehicle } = DailyLogEvents
    // There is nothing to pick from in a log without vehicles, so the change does nothing.
    if (log.vehicles.length === 0) return
    // The end time is drawn without regard to the vehicle's events or an earlier disconnection, so
    // it may come before events that refer to the vehicle.
    const payload = new DisconnectVehicle.Payload({
      instanceId: random.pick(log.vehicles).instanceId,
      connectionEndTime: pickTime(log, random),
    })
    updater.addDailyLogEvent(new DisconnectVehicle({ date: log.date, payload }))
  },
  (updater, random) =>
    updater.editHeaderFields(random.pick(updater.dailyLogs).date, {
      'coDriver.firstName': random.pick(['Bo', 'Cy']),
      shippingInfo: random.pick(['Bill 7', null]),
    }),
  (updater, random) =>
    updater.editHeaderFields(random.pick(updater.dailyLogs).date, {
      coDriver: random.pick([new DailyLogCoDriver({ firstName: 'Di' }), null]),
    }),
  (updater, random) => {
    const log = random.pick(updater.dailyLogs)
    const { AddUser } = DailyLogEvents
    const payload = new AddUser.Payload({ instanceId: updater.getNextUserInstanceId(log.date) })
    updater.addDailyLogEvent(new AddUser({ date: log.date, payload }))
  },
  (updater, random) => {
    const log = random.pick(updater.dailyLogs)
    const startTime = pickTime(log, random)
    const { AddViolation } = DailyLogEvents
    // The ID is built from the highest sequence number so far, which moves on as events are
    // recorded.
    const violation = new Violation({ instanceId: `v${updater.maxSequenceNo}`, startTime })
    const payload = new AddViolation.Payload(violation.toEventPayload())
    updater.addDailyLogEvent(new AddViolation({ date: log.date, payload }))
  },
  (updater, random) => {
    const log = random.pick(updater.dailyLogs)
    const startTime = pickTime(log, random)
    const { AddLock, ReleaseLock } = DailyLogEvents
    // An active lock is released before this log gets another one from here, so the two kinds of
    // event alternate.
    const held = log.locks.find(lock => lock.isActive)
    if (held) {
      const payload = new ReleaseLock.Payload({ instanceId: held.instanceId })
      updater.addDailyLogEvent(new ReleaseLock({ date: log.date, payload }))
    } else {
      // The lock may reach into the next day: a start at 20:00 plus 600 minutes ends at 06:00.
      const payload = new AddLock.Payload({
        instanceId: `lock${updater.maxSequenceNo}`,
        startTime,
        endTime: startTime.add({ minutes: random.number(1, 600) }),
        headerFields: ['trailer_info'],
      })
      updater.addDailyLogEvent(new AddLock({ date: log.date, payload }))
    }
  },
]

function addDutyStatus(updater: DailyLogUpdater, random: Random) {
  const { DutyStatusChange } = ELDEvents
  addEvent(
    updater,
    random,
    values => new DutyStatusChange({ ...values, eventCode: random.number(1, 4) }),
  )
}

/**
 * Adds an event with random values to a random log. `create` chooses the event's type and code,
 * while the date and time come from the same log, so that they belong together.
 */
function addEvent(
  updater: DailyLogUpdater,
  random: Random,
  create: (values: ELDEventValues) => ELDEvents.ELDEvent,
) {
  const log = random.pick(updater.dailyLogs)
  const vehicle = log.vehicles.length > 0 ? random.pick(log.vehicles) : undefined
  const miles = random.number(0, 500)
  // Without a vehicle, the miles stay undefined. With one, the readings needn't fit its initial
  // ones: 200 miles give a total of 1200, though the vehicle may have started at 1800. When the
  // draw for the position is 0, spreading that number adds no fields.
  updater.addEldEvent(
    log.date,
    create({
      eventDateTime: pickTime(log, random),
      eventRecordOrigin: 1,
      eventRecordStatus: random.pick([1, 1, 1, 3]),
      isUnidentified: random.number(0, 9) === 0,
      vehicleInstanceId: vehicle?.instanceId,
      tripVehicleMiles: vehicle && miles,
      totalVehicleMiles: vehicle && 1000 + miles,
      ...(random.number(0, 1) && {
        latitude: random.number(30, 40),
        longitude: -97,
        locationDescription: 'TX Austin',
      }),
    }),
  )
}

/**
 * Picks from `eldEvents`, not `activeEldEvents`, so the choice isn't limited to active events.
 */
function deleteEvent(updater: DailyLogUpdater, random: Random) {
  const log = random.pick(updater.dailyLogs)
  if (log.eldEvents.length === 0) return
  updater.deleteEldEvent(log.date, random.pick(log.eldEvents).sequenceNo!)
}

/**
 * Gives days from 2024-03-01 to 2024-03-16, so logs are also inserted before the first one and
 * with gaps between them.
 */
const pickDate = (random: Random) => LogDate.offset(firstDate, random.number(-3, 12))

/**
 * The end of the day is excluded: a day of 24 hours has 1440 minutes, so the last possible time is
 * 1439 minutes after the start. Measuring the log itself keeps this right for days of 23 or 25
 * hours.
 */
const pickTime = (log: DailyLog, random: Random) =>
  log.startTime.add({
    minutes: random.number(0, log.startTime.until(log.endTime).total('minutes') - 1),
  })

/** Stores the logs like the sync does after uploading them. */
async function storeLogs({ db, getLogs, dispatch }: LogBook) {
  // Deleting and saving share a transaction, so a failure can't leave the table half filled. The
  // old rows are gone, so the copies are saved without their IDs.
  await db.dispatch(async tx => {
    await tx.executeSql('DELETE FROM dailyLog')
    for (const log of getLogs()) await tx.dispatch(saveDailyLog(log.clone({ id: null })))
  })
  // Replaces the logs in the store with those just written, so it has to wait for the transaction.
  await dispatch(loadDailyLog())
}
