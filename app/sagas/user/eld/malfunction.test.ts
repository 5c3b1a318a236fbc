import { addEldEvent, maybeCreateDailyLog } from 'app/actions/dailyLog'
import { newStoredRecord } from 'app/actions/device'
import { addDays } from 'app/core/time/days'
import { ELDEvents, RawData } from 'app/models/ModelRegistry'
import { RawDataType } from 'app/models/vehicle/RawData'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { connectModule } from 'simulation/testing/connectModule'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test, vi } from 'vitest'

/**
 * Starts a phone in a parked truck. Returns functions to lose positions and to list active
 * conditions.
 */
async function startTruck() {
  startClock('2024-01-15T18:00:00Z')
  const module = new PtModule(new Truck([], Date.now()))
  const phone = await startPhoneWithDriver({ devices: createDevices(module) })
  const { dispatch, getState } = phone
  await connectModule(phone)
  await advanceTime({ seconds: 5 })
  return {
    ...phone,
    loseGps(minutes: number, hoursAgo: number) {
      const record = new RawData({
        type: RawDataType.GPSLoss,
        duration: minutes * 60_000,
        time: Temporal.Now.instant().subtract({ minutes: hoursAgo * 60 }),
      })
      return dispatch(newStoredRecord(record))
    },
    getInForce() {
      const { currentActiveDiagnostics, currentActiveMalfunctions } = getState().dailyLogs.today!
      return [...currentActiveMalfunctions, ...currentActiveDiagnostics]
    },
  }
}

test('an hour without a position within a day is a malfunction', async () => {
  const { getInForce, loseGps } = await startTruck()
  // Only the last 20 minutes of this loss are within the 24 hours.
  await loseGps(40, 24 - 20 / 60)
  await loseGps(40, 2)
  await advanceTime({ seconds: 11 })
  expect(getInForce()).toEqual([])
  await loseGps(1, 1)
  await advanceTime({ seconds: 1 })
  expect(getInForce()).toEqual(['L'])
  await advanceTime({ minutes: 11 })
  expect(getInForce()).toEqual([])
})

test('a timing malfunction ends after a day, and a missing place stays in force', async () => {
  const { dispatch, getInForce, getState } = await startTruck()
  const record = async (Type: typeof ELDEvents.Malfunction, hours: number, values: object) => {
    const event = new Type({
      eventCode: 1,
      eventDateTime: Temporal.Now.instant().subtract({ hours }),
      eventRecordOrigin: 1,
      vehicleInstanceId: getState().vehicle!.instanceId,
      ...values,
    })
    await dispatch(addEldEvent(event, getState().dailyLogs.today!.date))
    await advanceTime({ seconds: 1 })
  }
  await record(ELDEvents.Malfunction, 24, { malfunctionDiagnosticCode: 'T' })
  await record(ELDEvents.DutyStatusChange, 1, { latitude: 'X' })
  expect(getInForce()).toEqual(['T', '3'])
  await advanceTime({ minutes: 61 })
  expect(getInForce()).toEqual(['3'])
})

test('a condition is recorded once, even if the clock was set back after midnight', async () => {
  const { dispatch, getState } = await startTruck()
  const { today, all } = getState().dailyLogs
  await dispatch(maybeCreateDailyLog(addDays(today!.date, 1)))
  const event = new ELDEvents.DutyStatusChange({
    eventCode: 1,
    eventDateTime: Temporal.Now.instant(),
    eventRecordOrigin: 1,
    vehicleInstanceId: getState().vehicle!.instanceId,
    latitude: 'X',
  })
  await dispatch(addEldEvent(event, today!.date))
  await advanceTime({ seconds: 1 })
  const { eldEvents } = getState().dailyLogs.all[all.length - 1]
  expect(eldEvents.filter(({ malfunctionDiagnosticCode: code }) => code === '3')).toHaveLength(1)
})

test('a condition recorded with a clock days behind leaves a signed log unchanged', async () => {
  const { dispatch, getInForce, getState } = await startTruck()
  const { date } = getState().dailyLogs.today!
  const values = { eventCode: 1, eventDateTime: Temporal.Now.instant(), eventRecordOrigin: 2 }
  const signedDate = addDays(date, -1)
  await dispatch(maybeCreateDailyLog(signedDate))
  await dispatch(addEldEvent(new ELDEvents.DriverCertification(values), signedDate))
  vi.setSystemTime(Date.now() - 24 * 3_600_000)
  const { instanceId: vehicleInstanceId } = getState().vehicle!
  const status = new ELDEvents.DutyStatusChange({ ...values, vehicleInstanceId, latitude: 'X' })
  await dispatch(addEldEvent(status, date))
  await advanceTime({ seconds: 1 })
  expect(getInForce()).toEqual(['3'])
  expect(getState().dailyLogs.byDate[signedDate].isSigned).toBe(true)
})
