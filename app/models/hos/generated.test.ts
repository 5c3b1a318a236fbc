/*
 * Checks two ways of calculating a driver's hours against each other on random but repeatable
 * schedules. The first test builds two weeks of changes, reads the dials from a snapshot of the
 * newest log, and compares them with the cycles and shifts found in the whole record. The second
 * keeps no fixed schedule: at each step it reads the dials, picks a status and a length from them,
 * and expects the violation search to find no broken limit. A failure message carries the seed and
 * time, or the full list of changes, so that the case can be rebuilt.
 */
import { toInstant } from 'app/core/time/instant'
import { ViolationTypes } from 'app/models/log/violationConstants'
import { findViolations } from 'app/models/log/violations'
import { User } from 'app/models/ModelRegistry'
import { type Change, chicago, cutLogs, federalDriver, makeLogs } from 'simulation/testing/hosLogs'
import { createRandom, type Random } from 'simulation/testing/random'
import { expect, test } from 'vitest'
import { type Cycle, HOS, HOSRuleSet, HOSSnapshot, type Shift } from '.'

const MINUTE = 60_000

const carriers = [
  { timezone: 'America/Chicago', startTime: '00:00:00' },
  // In March, the clocks skip the time at which a log day starts.
  { timezone: 'US/Eastern', startTime: '02:00:00' },
]
/**
 * Two weeks from the first start include the clock change in March, two weeks from the second the
 * one in November, and the third has none. Of the seeds 0 to 7, only 3 combines the March start
 * with the carrier whose log day begins at 02:00, so fewer than four seeds would lose that case.
 */
const starts = ['2024-03-04T12:00Z', '2024-10-29T12:00Z', '2024-06-03T12:00Z']

/**
 * Each row must name an existing combination of rules, because `HOSRuleSet.get` throws for an
 * unknown one.
 */
const ruleSets = [
  ['FMCSA', 'property', '70/8'],
  ['FMCSA', 'passenger', '60/7'],
  ['INTRA_US_AK', 'property', 'AK_70/7'],
  ['INTRA_US_CA', 'property', 'CA_80/8'],
  ['INTRA_US_TX', 'property', 'TX_70/7'],
]

// The record is calculated from all logs, the dials only from the newest one.
test.each(ruleSets)('the record and the dials agree for %s, %s, %s', (...ruleSet) => {
  const [hosRulesMode, vehicleType, dutyCycleType] = ruleSet
  for (let seed = 0; seed < 8; seed++) {
    const random = createRandom(seed + 1)
    const carrier = carriers[seed % 2]
    const changes = makeChanges(Date.parse(starts[seed % 3]), random)
    // The last change only marks the end of the schedule. Its own status has no length, which is
    // why the loop below leaves it out.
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
    // Cuts the logs at the given time, so that the result can't depend on anything the driver does
    // later. The rules are also looked up for that time. `populateData` returns a clone, so the
    // calculations have to run on its result.
    const calculate = (time: number) => {
      const rules = HOSRuleSet.get(driver, toInstant(time))
      const populated = rules.populateData(cutLogs(logs, time), carrier)
      const now = toInstant(time)
      return { shifts: populated.calculateShifts(now), cycles: populated.calculateCycles(now) }
    }
    // Violations are looked up in the complete record, while the times used come from a record cut
    // at the moment in question.
    const final = calculate(end)

    for (const [index, [start, status]] of changes.slice(0, -1).entries()) {
      const seconds = (changes[index + 1][0] - start) / 1000
      // Picks a whole second before the next change, so the status at `time` is still the one that
      // began at `start`.
      const time = start + random.number(0, seconds - 1) * 1000
      const takeSnapshot = (at: number) =>
        HOSSnapshot.fromDailyLog(cutLogs(logs, at).at(-1)!, toInstant(at))
      // A snapshot from the start of the status, read at a later time, must show the same as a
      // snapshot taken at that time. This is what lets the dials run on without a new snapshot
      // while the status stays the same.
      const hos = HOS.fromSnapshot(takeSnapshot(start), toInstant(time))
      const message = `seed ${seed}, ${toInstant(time)}`
      const renewed = HOS.fromSnapshot(takeSnapshot(time), toInstant(time))
      expect(pickTimes(hos), message).toEqual(pickTimes(renewed))

      const shift = calculate(time).shifts.at(-1)
      const isOpen = shift?.endTime === null
      // Without an open shift, the driver is in a rest that has ended it, and the dials must show
      // that nothing is used.
      const expected = isOpen ? getTimesUsed(shift, time, hos) : { driving: 0, shift: 0 }
      expect(readTimesUsed(hos), message).toEqual(expected)
      if (status === 'driving') {
        // `toMatchObject` only compares the keys that `readDials` returns, so a limit left out
        // there isn't checked at this time.
        expect(findBroken(final, time), message).toMatchObject(readDials(hos))
      }
    }
  }
})

/**
 * Returns the times that the current shift has definitely used, including rests that don't count as
 * shift time.
 */
function readTimesUsed(hos: HOS) {
  const { shiftDrivingTimeRemaining, shiftTimeRemaining } = hos.withoutPendingDeduction ?? hos
  const { shiftDrivingTimeAllowed, shiftTimeAllowed } = hos.ruleSet
  // Adds back the rest that was deducted for a split break, because the record measures from the
  // start of the shift. With 14 hours allowed, 8 left and 7 deducted, the result is 14 - 8 + 7 =
  // 13 hours since the start.
  const rested = hos.prevSplitSBShiftTimeDeduction ?? 0
  return {
    driving: shiftDrivingTimeAllowed - shiftDrivingTimeRemaining!,
    shift: shiftTimeAllowed - shiftTimeRemaining! + rested,
  }
}

const getTimesUsed = (shift: Shift, time: number, { ruleSet }: HOS) => ({
  driving: shift.drivingSeconds,
  shift: ruleSet.onDutyShiftClock
    ? shift.onDutySeconds
    : (time - shift.startTime.epochMilliseconds) / 1000,
})

type Instant = Temporal.Instant | null
interface Calculation {
  cycles: readonly Cycle[]
  shifts: readonly Shift[]
}

/** Returns which limits are broken at a time, according to the record. */
function findBroken({ cycles, shifts }: Calculation, time: number) {
  // A limit isn't broken yet at the exact start of a violation, which matches the dials, where 0
  // seconds left is still allowed. The end is excluded too, and a null end means that the
  // violation goes on.
  const isDuring = (start: Instant, end: Instant) =>
    start !== null && start.epochMilliseconds < time && !(end && end.epochMilliseconds <= time)
  // Shifts around a split break overlap, so more than one can be current.
  const current = shifts.filter(shift => isDuring(shift.startTime, shift.endTime))
  return {
    cycle: cycles.some(cycle => isDuring(cycle.onDutyViolationAt, cycle.onDutyViolationEndsAt)),
    shift: current.some(shift => isDuring(shift.shiftTimeViolationAt, null)),
    driving: current.some(shift => isDuring(shift.drivingTimeViolationAt, null)),
    break: current.some(shift => isDuring(shift.breakViolationAt, null)),
  }
}

function readDials(hos: HOS) {
  // Null means that there is no such limit, so it can't be broken.
  const isBroken = (time: number | null) => time !== null && time < 0
  const { shiftDrivingTimeRemaining, shiftTimeRemaining } = hos.withoutPendingDeduction ?? hos
  const violations = {
    cycle: isBroken(hos.cycleOnDutyTimeRemaining),
    driving: isBroken(shiftDrivingTimeRemaining),
    // The record only has the first missed break of each shift.
    ...(isBroken(hos.timeAfter30MinuteBreakRemaining) && { break: true }),
  }
  // A later rest decides whether the shift is too long.
  if (hos.shiftHasPendingViolation) return violations
  // Compared only when no rest can change the outcome any more.
  return { ...violations, shift: isBroken(shiftTimeRemaining) }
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

/** Creates two weeks of changes, mostly short drives, and rests that make full and split breaks. */
function makeChanges(start: number, random: Random): Change[] {
  // Lengths in minutes. They lie around the rests that matter: 30 for a break, 120 and 420 for
  // parts of a split break, 600 for 10 hours and 2040 for 34 hours.
  const minutes = {
    driving: [40, 90, 150, 200, 330],
    on: [10, 20, 30, 60],
    off: [15, 30, 120, 185, 600, 2040],
    sleeper: [120, 180, 420, 430, 480, 600],
  }
  const changes: Change[] = []
  let time = start
  while (time < start + 14 * 24 * 60 * MINUTE) {
    const status = random.pick(['driving', 'driving', 'driving', 'on', 'off', 'sleeper'] as const)
    // A repeated status would not be a change. Time stands still here, and the next round draws
    // again.
    if (status === changes.at(-1)?.[1]) continue
    changes.push([time, status])
    // The extra seconds keep the changes from falling on whole minutes.
    time += random.pick(minutes[status]) * MINUTE + random.number(0, 59) * 1000
  }
  return changes
}

// Drivers trust the dials: they use up the time shown, and then take the rest that this time
// depends on.
test.each(ruleSets)('following the dials breaks no limit of %s, %s, %s', (...ruleSet) => {
  const [hosRulesMode, vehicleType, dutyCycleType] = ruleSet
  for (let seed = 1; seed <= 12; seed++) {
    const random = createRandom(seed)
    // Seeds 3, 6, 9 and 12 run without split breaks.
    const splitBerthEnabled = seed % 3 > 0
    const driver = {
      ...federalDriver,
      hosRulesMode,
      vehicleType,
      dutyCycleType,
      splitBerthEnabled,
    }
    const { spend, check } = startWork(driver, random)
    for (let step = 0; step < 25; step++) {
      const { times, history } = check()
      const timeLeft = times.timeToBreakRemaining!
      const neededRest = times.secondSplitSleeperBreakLength
      if (timeLeft > 0 && random.number(0, 1)) {
        // Mostly uses up the time to the last second, where an error of one second would already
        // break a limit.
        spend('driving', random.pick([timeLeft, timeLeft, Math.ceil(timeLeft / 3)]))
      } else if (random.number(0, 3) === 0) {
        spend('on', random.pick([10, 60, 150]) * 60)
      } else if (neededRest === null) {
        const hours = random.pick([0.5, 2, 2, 3, 3, 5, 7, 7, 7.5, 8, 10])
        spend(random.pick(['off', 'sleeper']), hours * 3600)
      } else if (random.number(0, 2) === 0) {
        // This rest is too short to decide anything, but it must not spoil the next one.
        spend('sleeper', 3600)
      } else {
        // With this alert, the missing rest may be taken off duty or in the sleeper berth.
        // Otherwise only the sleeper berth counts.
        const isAnywhere = times.dutyShiftAlertType === 'dutyShiftPendingLongSBDeduction'
        const status = isAnywhere ? random.pick(['off', 'sleeper'] as const) : 'sleeper'
        // The needed length was read before this time off, which must not make the driver need a
        // longer rest.
        if (random.number(0, 1)) spend('off', random.pick([1, 3, 5]) * 3600)
        // Stops one minute early to check the dials while the violation is still pending. The last
        // minute has the same status, so both parts form one rest.
        spend(status, neededRest - 60)
        check()
        spend(status, 60)
        expect(check().pending, history).toEqual([])
      }
    }
  }
})

/**
 * Keeps the clock and the changes that `spend` and `check` share. `spend` moves the clock forward,
 * and `check` rebuilds the logs up to it.
 */
function startWork(driver: typeof federalDriver, random: Random) {
  let time = Date.parse(starts[2])
  const changes: Change[] = [[time, 'on']]
  return {
    /** Changes the status in exactly the second that the dials show. */
    spend: (status: Change[1], seconds: number) => {
      if (changes[changes.length - 1][1] !== status) changes.push([time, status])
      // Lengths are differences of whole seconds, so the milliseconds may be random. From 10.900
      // s, spending 60 gives 70.000 to 70.999 s, which counts as 60 seconds even if only 59.1 have
      // passed.
      time = (Math.floor(time / 1000) + seconds) * 1000 + random.number(0, 999)
    },
    /**
     * Checks that no limit is broken, and that the dials show the rest that undoes a pending
     * violation.
     */
    check: () => {
      const now = toInstant(time)
      const logs = cutLogs(makeLogs(changes, time, driver), time)
      const { findings } = findViolations(logs, chicago, new User(driver), now)
      const hos = HOS.fromSnapshot(HOSSnapshot.fromDailyLog(logs[logs.length - 1], now), now)
      const times = hos.remainingTimesAndStatuses({ useCappedBreakTime: true })
      const history = changes.map(([start, status]) => `${toInstant(start)} ${status}`).join(', ')
      const pending = findings.filter(({ type }) => type === ViolationTypes.HOSPendingViolation)
      const broken = findings.filter(({ type }) => type === ViolationTypes.HOSViolation)
      expect(broken, history).toEqual([])
      // The dials must name a second rest exactly when the record has a pending violation.
      expect(times.secondSplitSleeperBreakLength !== null, history).toBe(pending.length > 0)
      return { pending, times, history }
    },
  }
}
