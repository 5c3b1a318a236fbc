/*
 * Checks the shift search against a brute-force model on 1500 random logs. Each log is a list with
 * one duty status per hour. It is turned into a duty record for the real search, while
 * `tryAllPairs` works on the plain list and `findBest` picks the winner. Both sides are reduced to
 * an `Outcome`, so the test compares how good a choice is, not which rests were chosen. The fixed
 * seed makes every run use the same logs.
 */
import { toInstant } from 'app/core/time/instant'
import { federalDriver } from 'simulation/testing/hosLogs'
import { createRandom, type Random } from 'simulation/testing/random'
import { expect, test } from 'vitest'
import { DSBlock } from '../log/DSHistory'
import { EventCode } from '../log/eldEventCodes'
import { HOSRuleSet } from '.'
import { DutyRecord } from './DutyRecord'
import { findShifts } from './shifts'
import { countDrivingOver, countShift, type ShiftCount } from './shiftTimes'

const { OffDuty, SleeperBerth, Driving, OnDuty } = EventCode.DutyStatusChange
/**
 * In milliseconds, for instants. Measured times are in seconds, hence the divisions by 3600 below.
 */
const HOUR = 3_600_000
/**
 * Late enough for the revision that accepts 7 hours in the sleeper berth, which `findRests` relies
 * on.
 */
const start = Date.parse('2024-06-03T12:00Z')
const rules = HOSRuleSet.get(federalDriver, toInstant(start))

/** From one hour up to another. */
type Hours = readonly [from: number, to: number]

interface Rest {
  all: Hours
  /** The time in the sleeper berth during this rest, if it is enough for the long half. */
  berth: Hours | null
}

/**
 * The hours driven over the limits, and the hours left until each of the shift's two limits,
 * smaller number first.
 */
type Outcome = readonly [over: number, left: number, moreLeft: number]

// The search skips choices that can't win. This test tries every choice of pairs, hour by hour.
test('the search finds the choice of rests that is best for the driver', () => {
  const random = createRandom(5)
  for (let round = 0; round < 1500; round++) {
    const hours = makeHours(random)
    // Keeps an hour only where the status changes, then puts the newest block first, the order
    // that histories use.
    const blocks = hours
      .map((dutyStatus, hour) => ({ dutyStatus, startTime: toInstant(start + hour * HOUR) }))
      .filter(({ dutyStatus }, hour) => dutyStatus !== hours[hour - 1])
      .map(block => new DSBlock(block))
      .reverse()
    // The second history replaces the last status of the first one.
    const [next, ...known] = blocks.slice(blocks.length >> 1)
    // With five blocks, the first history holds the oldest three, and the newest of these is
    // turned into driving. It has the same start as the real block, so it must not leave any
    // driving time behind.
    const replaced = next.clone({ dutyStatus: Driving })
    const histories = [{ blocks: [replaced, ...known] }, { blocks }]
    const record = DutyRecord.join(histories, start + hours.length * HOUR)

    const shift = findShifts(rules, record).at(-1)!
    const measure = (count: ShiftCount): Outcome => {
      const { shiftDrivingTimeUsed, shiftTimeUsed } = countShift(rules, record, count, record.now)
      const over = countDrivingOver(rules, record, count, record.now)
      return rank(over / 3600, 11 - shiftDrivingTimeUsed / 3600, 14 - shiftTimeUsed / 3600)
    }
    const { certain, possible } = tryAllPairs(hours)
    const found = { certain: measure(shift), possible: measure(shift.outlook ?? shift) }
    // The joined statuses in the message identify the log that failed.
    expect(found, hours.join('')).toEqual({
      certain: findBest(certain),
      possible: findBest(possible),
    })
  }
})

/** Creates some days without a full break. */
function makeHours(random: Random) {
  // Driving first means that a shift exists from the first hour.
  const hours: number[] = [Driving]
  const add = (dutyStatus: number, count: number) => {
    for (let hour = 0; hour < count; hour++) hours.push(dutyStatus)
  }
  for (let rests = random.number(0, 7); rests > 0; rests--) {
    add(Driving, random.pick([0, 0, 1, 2, 4]))
    add(OnDuty, random.pick([0, 0, 0, 1, 4]))
    const [before, inBerth, after] = random.pick(restLengths)
    add(OffDuty, before)
    add(SleeperBerth, inBerth)
    add(OffDuty, after)
    // Keeps two rests from merging into a full break of 10 hours; the longest single one has 9.
    add(OnDuty, 1)
  }
  add(Driving, random.number(0, 8))
  add(OnDuty, random.pick([0, 3]))
  return hours
}

/**
 * Hours off duty, in the sleeper berth, and off duty again. The single hour is too short for any
 * pair, and 3 hours in the berth only serve as a short half.
 */
const restLengths = [
  [1, 0, 0],
  [2, 0, 0],
  [3, 0, 0],
  [0, 3, 1],
  [8, 0, 0],
  [0, 7, 0],
  [0, 7, 2],
  [1, 8, 0],
]

/** Returns the outcome of each choice of pairs, without and with a later rest. */
function tryAllPairs(hours: readonly number[]) {
  const rests = findRests(hours)
  const certain: Outcome[] = []
  const possible: Outcome[] = []
  // Counts from hour `from` without the `leftOut` hours, and pairs rests from index `next` on.
  const goOn = (from: number, next: number, leftOut: readonly Hours[]) => {
    const outcome = live(hours, from, leftOut)
    certain.push(outcome)
    possible.push(outcome)
    for (const [index, { all, berth }] of rests.entries()) {
      if (index < next) continue
      const halves = berth ? [berth, all] : [all]
      const outlook = halves
        .map(half => live(hours, from, [...leftOut, half]))
        .find(([over]) => over === 0)
      if (outlook) possible.push(outlook)
      for (const [laterIndex, later] of rests.entries()) {
        const half = laterIndex > index && getHalf(rests[index], later)
        if (!half) continue
        // A pair is valid only if nothing was driven over the limits before its second rest. The
        // count then restarts at the end of the first rest, and the second one can open the next
        // pair.
        const [over] = live(hours.slice(0, later.all[0]), from, [...leftOut, half])
        if (over === 0) goOn(all[1], laterIndex, [getHalf(later, rests[index])!])
      }
    }
  }
  goOn(0, 0, [])
  return { certain, possible }
}

function findRests(hours: readonly number[]) {
  const rests: Rest[] = []
  for (let from = 0; from < hours.length; from++) {
    const to = findEnd(hours, from, [OffDuty, SleeperBerth])
    // This may find a berth hour of a later rest, so `isLong` also checks that it lies before
    // `to`.
    const inBed = hours.indexOf(SleeperBerth, from)
    const berth: Hours = [inBed, findEnd(hours, inBed, [SleeperBerth])]
    const isLong = inBed >= 0 && inBed < to && lengthOf(berth) >= 7
    if (to - from >= 2) rests.push({ all: [from, to], berth: isLong ? berth : null })
    from = to
  }
  return rests
}

/** Returns the first hour, starting with `from`, that has none of these duty statuses. */
function findEnd(hours: readonly number[], from: number, statuses: readonly number[]) {
  let hour = from
  while (statuses.includes(hours[hour])) hour++
  return hour
}

const lengthOf = ([from, to]: Hours) => to - from

/**
 * Returns the hours of `rest` that don't count when it is paired with `other`. A rest of 2 hours
 * fits 8 hours in the berth, but not 7, as the two must reach 10.
 */
function getHalf(rest: Rest, other: Rest) {
  if (other.berth && lengthOf(rest.all) + lengthOf(other.berth) >= 10) return rest.all
  return rest.berth && lengthOf(rest.berth) + lengthOf(other.all) >= 10 ? rest.berth : null
}

/** Goes through a shift hour by hour. */
function live(hours: readonly number[], from: number, leftOut: readonly Hours[]): Outcome {
  // Driving 3 hours, sleeping 7 and driving 5 makes 15 hours passed, so the last hour is over.
  // With the sleep left out, 8 have passed and the outcome is 0 over, 3 and 6 left.
  let [driven, passed, over] = [0, 0, 0]
  for (let hour = from; hour < hours.length; hour++) {
    if (leftOut.some(([start, end]) => hour >= start && hour < end)) continue
    passed++
    if (hours[hour] !== Driving) continue
    driven++
    if (driven > 11 || passed > 14) over++
  }
  return rank(over, 11 - driven, 14 - passed)
}

const rank = (over: number, a: number, b: number): Outcome => [over, Math.min(a, b), Math.max(a, b)]

/**
 * Fewest hours over win, then the most time until the nearer limit, then until the other: 3 and 6
 * left beat 2 and 12.
 */
const findBest = (outcomes: readonly Outcome[]) =>
  outcomes.toSorted((a, b) => a[0] - b[0] || b[1] - a[1] || b[2] - a[2])[0]
