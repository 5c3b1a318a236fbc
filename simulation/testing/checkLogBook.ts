import { loadDailyLog } from 'app/actions/dailyLog/loadDailyLog'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import type { DailyLog } from 'app/models/ModelRegistry'
import { expect } from 'vitest'
import type { LogBook } from './logBook'

/**
 * Checks that the logs in the store, which the driver sees, are the same as those that the stored
 * events result in after a restart. This has to be true after any history.
 */
export async function checkLogBook({ dispatch, getEvents, getLogs, rebuildLogs }: LogBook) {
  const logs = getLogs()
  checkLogs(logs)
  expectSameLogs((await rebuildLogs()).slice(-logs.length), logs)
  await dispatch(loadDailyLog())
  expectSameLogs(getLogs().slice(-MaxDaysToSync), logs.slice(-MaxDaysToSync))
  const numbers = (await getEvents()).map(event => event.sequenceNo)
  expect(numbers).toEqual(numbers.map((_, index) => index + 1))
}

/** Checks rules that the logs of a driver must follow, whatever has happened. */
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
