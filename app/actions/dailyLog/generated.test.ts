import { DailyLogCoDriver } from 'app/models/DailyLogParts'
import { LogDate } from 'app/models/LogDate'
import { type DailyLog, DailyLogEvents, ELDEvents, Violation } from 'app/models/ModelRegistry'
import { saveDailyLog } from 'app/services/localStorage/dailyLogs'
import { expect, test } from 'vitest'
import { type DailyLogUpdater, loadDailyLog, updateDailyLogs } from '.'
import { createRandom, type LogBook, openLogBook, type Random } from './testLogBook'

const firstDate = '2024-03-04'

// Both kinds of logs must come out the same after any history: those in the store, which the driver
// sees, and those that the stored events make after a restart.
test.each([1, 2, 3, 4])('changes in any order, seed %d', async seed => {
  const random = createRandom(seed)
  const book = await openLogBook({ startTime: random.pick(['00:00:00', '05:00:00']) })
  await book.dispatch(updateDailyLogs(updater => updater.createDailyLog(firstDate)))

  for (let round = 0; round < 60; round++) {
    const before = book.getState().dailyLogs
    const changes = Array.from({ length: random.number(1, 4) }, () => random.pick(possibleChanges))
    const update = updateDailyLogs(updater => {
      for (const change of changes) change(updater, random)
    })
    await book.dispatch(update).catch(error => {
      // A change that does not fit the logs takes the others of its transaction with it.
      expect(error.message).toMatch(/cannot|could not|lock/)
      expect(book.getState().dailyLogs).toBe(before)
    })
    if (random.number(0, 9) === 0) await storeLogs(book)
  }

  const logs = book.getLogs()
  checkLogs(logs)
  expectSameLogs(await book.rebuildLogs(), logs)
  await book.dispatch(loadDailyLog())
  expectSameLogs(book.getLogs(), logs)
  const numbers = (await book.getEvents()).map(event => event.sequenceNo)
  expect(numbers).toEqual(numbers.map((_, index) => index + 1))
})

type ELDEventValues = Partial<ELDEvents.ELDEvent> & { eventDateTime: Temporal.Instant }
type Change = (updater: DailyLogUpdater, random: Random) => unknown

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
    if (log.vehicles.length === 0) return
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
    const violation = new Violation({ instanceId: `v${updater.maxSequenceNo}`, startTime })
    const payload = new AddViolation.Payload(violation.toEventPayload())
    updater.addDailyLogEvent(new AddViolation({ date: log.date, payload }))
  },
  (updater, random) => {
    const log = random.pick(updater.dailyLogs)
    const startTime = pickTime(log, random)
    const { AddLock, ReleaseLock } = DailyLogEvents
    const held = log.locks.find(lock => lock.isActive)
    if (held) {
      const payload = new ReleaseLock.Payload({ instanceId: held.instanceId })
      updater.addDailyLogEvent(new ReleaseLock({ date: log.date, payload }))
    } else {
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

function addEvent(
  updater: DailyLogUpdater,
  random: Random,
  create: (values: ELDEventValues) => ELDEvents.ELDEvent,
) {
  const log = random.pick(updater.dailyLogs)
  const vehicle = log.vehicles.length > 0 ? random.pick(log.vehicles) : undefined
  const miles = random.number(0, 500)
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

function deleteEvent(updater: DailyLogUpdater, random: Random) {
  const log = random.pick(updater.dailyLogs)
  if (log.eldEvents.length === 0) return
  updater.deleteEldEvent(log.date, random.pick(log.eldEvents).sequenceNo!)
}

const pickDate = (random: Random) => LogDate.offset(firstDate, random.number(-3, 12))

const pickTime = (log: DailyLog, random: Random) =>
  log.startTime.add({
    minutes: random.number(0, log.startTime.until(log.endTime).total('minutes') - 1),
  })

/** What must hold between the logs of a driver, whatever has happened. */
function checkLogs(logs: readonly DailyLog[]) {
  for (const [index, log] of logs.entries()) {
    const previous = logs[index - 1]
    const times = log.eldEvents.map(event => event.eventDateTime.epochMilliseconds)
    expect(times).toEqual(times.toSorted((a, b) => a - b))
    for (const { vehicleInstanceId } of log.activeEldEvents) {
      if (vehicleInstanceId) expect(log.getVehicleByInstanceId(vehicleInstanceId)).toBeDefined()
    }
    expect(log.currentDutyStatus).toBe(log.getDutyStatusAt(log.endTime))
    expect(log.currentVehicle?.instanceId ?? null).toBe(log.currentVehicleInstanceId)
    if (!previous) continue
    expect(log.startTime.epochMilliseconds).toBeGreaterThanOrEqual(
      previous.endTime.epochMilliseconds,
    )
    expect(log.initialDutyStatus).toBe(previous.currentDutyStatus)
    expect(log.initialUseType).toBe(previous.currentUseType)
    if (log.activeEldEvents.every(event => event.latitude === null)) {
      expect(log.currentLatitude).toBe(previous.currentLatitude)
    }
    expect(log.initialDSHistory!.blocks).toEqual(previous.computeDSHistory().blocks)
  }
}

function expectSameLogs(actual: readonly DailyLog[], expected: readonly DailyLog[]) {
  const withoutIds = (logs: readonly DailyLog[]) => logs.map(log => log.clone({ id: null }))
  expect(withoutIds(actual)).toEqual(withoutIds(expected))
}

/** As the synchronisation does with the logs that it has uploaded. */
async function storeLogs({ db, getLogs, dispatch }: LogBook) {
  await db.dispatch(async tx => {
    await tx.executeSql('DELETE FROM dailyLog')
    for (const log of getLogs()) await tx.dispatch(saveDailyLog(log.clone({ id: null })))
  })
  await dispatch(loadDailyLog())
}
