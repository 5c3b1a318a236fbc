import { toInstant } from 'app/core/time/instant'
import { type Change, cutLogs, federalDriver, makeLogs } from 'simulation/testing/hosLogs'
import { expect, test } from 'vitest'
import { type Cycle, HOS, HOSRuleSet, HOSSnapshot, type Shift } from '.'

const MINUTE = 60_000

const carriers = [
  { timezone: 'America/Chicago', startTime: '00:00:00' },
  // In March, the clocks skip the time at which a log day begins.
  { timezone: 'US/Eastern', startTime: '02:00:00' },
]
const starts = ['2024-03-04T12:00Z', '2024-10-29T12:00Z', '2024-06-03T12:00Z']

// The record is computed from the whole history, the dials from a snapshot that is rolled forward.
test.each([
  ['FMCSA', 'property', '70/8'],
  ['FMCSA', 'passenger', '60/7'],
  ['INTRA_US_AK', 'property', 'AK_70/7'],
  ['INTRA_US_CA', 'property', 'CA_80/8'],
  ['INTRA_US_TX', 'property', 'TX_70/7'],
])('record and dials agree for %s, %s, %s', (hosRulesMode, vehicleType, dutyCycleType) => {
  for (let seed = 0; seed < 8; seed++) {
    const random = createRandom(seed)
    const carrier = carriers[seed % 2]
    const changes = makeChanges(Date.parse(starts[seed % 3]), random)
    const end = changes[changes.length - 1][0]
    const exUs24HourCycleReset = seed > 3
    const driver = {
      ...federalDriver,
      hosRulesMode,
      vehicleType,
      dutyCycleType,
      exUs24HourCycleReset,
    }
    const logs = makeLogs(changes, end, driver, carrier)
    const calculate = (time: number) => {
      const rules = HOSRuleSet.get(driver, toInstant(time))
      const populated = rules.populateData(cutLogs(logs, time), carrier)
      const now = toInstant(time)
      return { shifts: populated.calculateShifts(now), cycles: populated.calculateCycles(now) }
    }
    const final = calculate(end)

    for (const [index, [start, status]] of changes.slice(0, -1).entries()) {
      const seconds = (changes[index + 1][0] - start) / 1000
      const time = start + Math.floor(random() * seconds) * 1000
      const takeSnapshot = (at: number) =>
        HOSSnapshot.fromDailyLog(cutLogs(logs, at).at(-1)!, toInstant(at))
      const hos = HOS.fromSnapshot(takeSnapshot(start), toInstant(time))
      const message = `seed ${seed}, ${toInstant(time)}`
      const renewed = HOS.fromSnapshot(takeSnapshot(time), toInstant(time))
      expect(pickTimes(hos), message).toEqual(pickTimes(renewed))

      const shift = calculate(time).shifts.at(-1)
      const isOpen = shift?.endTime === null
      expect(hos.shiftDrivingTimeUsed, message).toBe(isOpen ? shift.drivingSeconds : 0)
      expect(getShiftTime(hos), message).toBe(isOpen ? measureShift(shift, time, hos) : null)
      if (status === 'driving') {
        expect(findViolations(final, time), message).toMatchObject(readDials(hos))
      }
    }
  }
})

/** The shift's time so far, with the rests that are none. */
const getShiftTime = ({ shiftTimeUsed, shiftTimeDeduction }: HOS) =>
  shiftTimeUsed === null ? null : shiftTimeUsed + (shiftTimeDeduction ?? 0)

const measureShift = ({ startTime, onDutySeconds }: Shift, time: number, { ruleSet }: HOS) =>
  ruleSet.onDutyShiftClock ? onDutySeconds : (time - startTime.epochMilliseconds) / 1000

type Instant = Temporal.Instant | null
interface Calculation {
  cycles: readonly Cycle[]
  shifts: readonly Shift[]
}

/** Which limits the record says are broken at a time. */
function findViolations({ cycles, shifts }: Calculation, time: number) {
  const isDuring = (start: Instant, end: Instant) =>
    start !== null && start.epochMilliseconds < time && !(end && end.epochMilliseconds <= time)
  const current = shifts.filter(shift => isDuring(shift.startTime, shift.endTime))
  return {
    cycle: cycles.some(cycle => isDuring(cycle.onDutyViolationAt, cycle.onDutyViolationEndsAt)),
    shift: current.some(shift => isDuring(shift.shiftTimeViolationAt, null)),
    driving: current.some(shift => isDuring(shift.drivingTimeViolationAt, null)),
    break: current.some(shift => isDuring(shift.breakViolationAt, null)),
  }
}

function readDials(hos: HOS) {
  const isBroken = (time: number | null) => time !== null && time < 0
  const violations = {
    cycle: isBroken(hos.cycleOnDutyTimeRemaining),
    driving: isBroken(hos.shiftDrivingTimeRemaining),
    // A shift's record keeps the first time only.
    ...(isBroken(hos.timeAfter30MinuteBreakRemaining) && { break: true }),
  }
  // A later rest decides.
  if (hos.shiftHasPendingViolation) return violations
  return { ...violations, shift: isBroken(hos.shiftTimeRemaining) }
}

const pickTimes = (hos: HOS) => [
  hos.cycleOnDutyTimeRemaining,
  hos.shiftTimeRemaining,
  hos.shiftDrivingTimeRemaining,
  hos.timeAfter30MinuteBreakRemaining,
  hos.withoutPendingDeduction,
  hos.shiftHasViolations,
  hos.shiftHasPendingViolation,
  hos.consecutiveOffDutyTime,
  Array.from(hos.cycleOnDutyTimeByDate),
]

/** Two weeks, mostly of short drives and of rests that make full and split breaks. */
function makeChanges(start: number, random: () => number): Change[] {
  const pick = <T>(items: readonly T[]) => items[Math.floor(random() * items.length)]
  const minutes = {
    driving: [40, 90, 150, 200, 330],
    on: [10, 20, 30, 60],
    off: [15, 30, 120, 185, 600, 2040],
    sleeper: [120, 180, 420, 430, 480, 600],
  }
  const changes: Change[] = []
  let time = start
  while (time < start + 14 * 24 * 60 * MINUTE) {
    const status = pick(['driving', 'driving', 'driving', 'on', 'off', 'sleeper'] as const)
    if (status === changes.at(-1)?.[1]) continue
    changes.push([time, status])
    time += pick(minutes[status]) * MINUTE + Math.floor(random() * 60) * 1000
  }
  return changes
}

function createRandom(seed: number) {
  let state = seed + 1
  return () => {
    state = (state * 48_271) % 2_147_483_647
    return state / 2_147_483_647
  }
}
