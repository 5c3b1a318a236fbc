/*
 * Tests how the app judges the phone's clock by the ELD module and the backend, and which
 * comparisons it stores. The table test starts a simulated app for each situation, feeds it a
 * backend sample and streamed records, runs the check once, and compares the number of pings and
 * the outcome. The last test runs three apps in turn on the same folder, to follow a sample from a
 * response through the store and the storage to the next start.
 */
import { MODULE_CLOCK_WRONG, NEW_STREAMED_RECORD } from 'app/actions/device/types'
import { BackendError } from 'app/models/BackendError'
import { RawData } from 'app/models/ModelRegistry'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import { createBackend, createResponse, startApplication } from 'simulation/testing/application'
import { afterEach, expect, test, vi } from 'vitest'
import { checkClockSync, saveLastBackendPing, setLastBackendPingFromResponse } from './clock'

// Also runs after a failed test, so that a faked date can't leak into the next one.
afterEach(() => void vi.useRealTimers())

/**
 * Negative minutes give a time in the future: an `answer` of -31 makes the backend's clock 31
 * minutes ahead of the phone's.
 */
const minutesAgo = (minutes: number) =>
  Temporal.Instant.fromEpochMilliseconds(Date.now() - minutes * 60_000)

/** Creates a response from a backend whose clock is this many minutes behind the phone's. */
const createAnswer = (phoneLead: number, request?: Request) =>
  createResponse(minutesAgo(phoneLead), request)
type Request = Parameters<typeof createResponse>[1]

interface Situation {
  /** How many minutes an ELD record was ahead of the phone, and how many minutes ago it arrived. */
  record?: [lead: number, age: number]
  /** True if the module had no time of its own. */
  isTimedByPhone?: boolean
  /** How many such records arrived in a row. */
  records?: number
  /** True if the backend has already shown that the module's clock is wrong. */
  isModuleWrong?: boolean
  /**
   * How many minutes the phone was ahead of the backend, and how many minutes ago that was
   * measured.
   */
  sample?: [phoneLead: number, age: number]
  /** How many minutes the phone is ahead of the backend now. If left out, the phone is offline. */
  answer?: number
  /**
   * If left out, the check's own default of true applies.
   */
  pingIfNeeded?: boolean
  /**
   * Sets the phone's clock to 31 December of this year.
   */
  year?: number
}

/**
 * Without a usable backend sample, these three records are enough for the clock to be refused.
 */
const ahead: Situation = { record: [31, 0], records: 3 }

// The values lie just inside or outside the limits. A sample stays valid for 15 minutes, so an age
// of 14 needs no ping and 16 does. A phone lead of 29 minutes passes and 31 fails. With `sample:
// [0, 16], answer: 31`, the old sample causes one ping, whose answer then shows a lead of 31
// minutes, so the clock is refused.
test.each<[name: string, situation: Situation, pings: number, outcome: 'accepted' | 'refused']>([
  ['a recent record that is a little ahead', { record: [20, 10] }, 0, 'accepted'],
  ['a record far ahead', { record: [31, 0], sample: [0, 0] }, 0, 'accepted'],
  ['a module far ahead, backend disagrees', { ...ahead, sample: [0, 0] }, 0, 'accepted'],
  ['a module far ahead, backend agrees', { ...ahead, answer: -31 }, 1, 'refused'],
  ['a module far ahead, offline', { ...ahead, sample: [0, 16] }, 1, 'refused'],
  ['a module far ahead, nothing known', ahead, 1, 'refused'],
  ['a module known to be wrong, offline', { ...ahead, isModuleWrong: true }, 0, 'accepted'],
  ['a record far behind, offline', { record: [-40, 0] }, 1, 'accepted'],
  ['a record far behind, backend agrees', { record: [-40, 0], answer: 40 }, 1, 'refused'],
  ['a record far behind, backend disagrees', { record: [-40, 0], answer: 0 }, 1, 'accepted'],
  ['a record without a time', { record: [0, 0], isTimedByPhone: true, answer: 40 }, 1, 'refused'],
  ['a record from the future', { record: [0, -20], answer: -60 }, 1, 'refused'],
  ['nothing, offline', {}, 1, 'accepted'],
  ['a fresh sample', { sample: [29, 14] }, 0, 'accepted'],
  ['an old sample, clock changed since', { sample: [0, 16], answer: 31 }, 1, 'refused'],
  ['an old sample, offline', { sample: [0, 600] }, 1, 'accepted'],
  ['a bad sample, clock right again', { sample: [35, 0], answer: 0 }, 1, 'accepted'],
  ['a bad sample, offline', { sample: [35, 0] }, 1, 'refused'],
  ['a bad sample, no ping', { sample: [35, 0], answer: 0, pingIfNeeded: false }, 0, 'refused'],
  ['a year before such phones existed', { year: 2019, sample: [0, 0] }, 0, 'refused'],
])("the phone's clock is checked against %s", async (_, situation, pings, outcome) => {
  const { record, isTimedByPhone, records = 1, isModuleWrong } = situation
  const { sample, pingIfNeeded, year } = situation
  // An offline ping throws, so the check has to decide by what it knew before.
  const ping = vi.fn(async () => {
    if (situation.answer !== undefined) return createAnswer(situation.answer)
    throw new BackendError(BackendError.ConnectionFailed)
  })
  const { services, hasStarted, getState } = startApplication({ backend: createBackend({ ping }) })
  await hasStarted()
  // Month 11 is December, so 2019 ends up one day before the earliest time that the check accepts.
  // Only `Date` is faked, so that real timers keep running.
  if (year) vi.useFakeTimers({ toFake: ['Date'], now: new Date(year, 11, 31) })

  if (sample) {
    const [phoneLead, age] = sample
    // For `[29, 14]`, the phone showed the time of 14 minutes ago and the backend that of 43
    // minutes ago, which is a lead of 29.
    const times = { systemTime: minutesAgo(age), backendTime: minutesAgo(age + phoneLead) }
    await services.dispatch(saveLastBackendPing(times))
  }
  if (record) {
    const [lead, age] = record
    // For `[31, 0]`, the record arrives now with a time 31 minutes ahead. For `[0, -20]`, both
    // times are 20 minutes in the future, as if the phone's clock had been set back after the
    // arrival.
    const live = new RawData({
      receivedAt: minutesAgo(age),
      time: minutesAgo(age - lead),
      isTimedByPhone,
    })
    for (let count = 0; count < records; count++)
      services.dispatch({ type: NEW_STREAMED_RECORD, record: live })
  }
  if (isModuleWrong) services.dispatch({ type: MODULE_CLOCK_WRONG })

  const result = services.dispatch(checkClockSync({ pingIfNeeded }))
  // A refused check rejects because `crash` always throws, even after it has set the fatal error.
  if (outcome === 'accepted') await result
  else await expect(result).rejects.toThrow('app crashed from error=ApplicationError, message=The')
  expect(ping).toHaveBeenCalledTimes(pings)
  expect(Boolean(getState().app.fatalError)).toBe(outcome === 'refused')
})

test('the latest clock sample is kept, but at most one per minute is stored, and never a bad one', async () => {
  const first = startApplication()
  const { dispatch, db } = first.services
  await first.hasStarted()
  const start = Date.parse('2030-01-01T12:00:00Z')
  // Sets the phone's clock, handles one response, and returns the times of day of the samples in
  // the store and in the storage. For 12:00:01, characters 11 to 18 of the ISO string are the
  // time.
  const receive = async (seconds: number, phoneLead = 0, request?: Request) => {
    vi.useFakeTimers({ toFake: ['Date'], now: start + seconds * 1000 })
    await dispatch(setLastBackendPingFromResponse(createAnswer(phoneLead, request)))
    const stored = await db.dispatch(getAppState('lastBackendPing'))
    return [first.getState().app.lastBackendPing?.systemTime, stored?.systemTime].map(time =>
      time?.toString().slice(11, 19),
    )
  }
  expect(await receive(0, 0, { url: 'https://elsewhere.example' })).toEqual([undefined, undefined])
  // A cached picture has the date of an earlier response.
  expect(await receive(0, 10_000, { method: 'GET' })).toEqual([undefined, undefined])
  // A sample with a lead of 31 minutes reaches the store, where the check can use it, but not the
  // storage.
  expect(await receive(0, 31)).toEqual(['12:00:00', undefined])
  // The bad sample wasn't saved, so it doesn't delay this one.
  expect(await receive(1)).toEqual(['12:00:01', '12:00:01'])
  // Exactly 60 seconds after the last save is still too early, as more than a minute has to pass.
  expect(await receive(61)).toEqual(['12:01:01', '12:00:01'])
  expect(await receive(62)).toEqual(['12:01:02', '12:01:02'])
  // The phone's clock was ahead and has been corrected.
  expect(await receive(-3600)).toEqual(['11:00:00', '11:00:00'])
  vi.useRealTimers()
  await first.end()

  // Starting on the same folder restores the sample that the first app stored.
  const second = startApplication({}, first.folder)
  await second.hasStarted()
  expect(second.getState().app.lastBackendPing?.systemTime.toString()).toBe('2030-01-01T11:00:00Z')

  const backendTime = '2030-01-01T10:00:00.000Z'
  // The phone is an hour ahead here. Writing straight to the storage bypasses the check made when
  // saving, so the restoring code has to reject the sample itself.
  const bad = { backendTime, systemTime: '2030-01-01T11:00:00.000Z' }
  await second.services.db.dispatch(setAppState('lastBackendPing', bad))
  await second.end()
  const third = startApplication({}, first.folder)
  await third.hasStarted()
  expect(third.getState().app.lastBackendPing).toBeNull()
})
