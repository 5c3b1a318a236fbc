/*
 * Plays whole days from a seed, once undisturbed and once with mishaps, then compares the phones'
 * records with the backend's. The checks come last because they need the actions that `playDay`
 * returns.
 */
import { createRandom } from 'simulation/testing/random'
import { expect, test } from 'vitest'
import { checkAgreement, checkDriving } from './checkAgreement'
import { openDay } from './openDay'
import { planDay, start } from './planDay'
import { planMishaps } from './planMishaps'
import { playDay } from './playDay'

// `DAYS=10 SEED=1 npx vitest run tools/day` takes several minutes.
const { DAYS = 1, SEED = 1 } = process.env
/**
 * Environment variables are text, so without `Number`, '5' + 1 would be '51'. DAYS=3 SEED=5 gives
 * 5, 6 and 7.
 */
const seeds = Array.from({ length: Number(DAYS) }, (_, index) => Number(SEED) + index)

test.each(seeds)(
  'all phones and the backend have the same records at the end of day %i',
  async seed => {
    const { legs, times } = planDay(seed)
    const day = await openDay(legs, start)
    const driverActions = await playDay(day, times)
    expect(driverActions.wasGuided).toBe(true)
    await checkAgreement(day, driverActions)
    // Runs after `checkAgreement`, which has synced both phones until nothing is pending.
    checkDriving(day)
  },
  600_000,
)

test.each(seeds)(
  'all phones and the backend have the same records at the end of day %i, despite mishaps',
  async seed => {
    const { legs, times } = planDay(seed)
    const day = await openDay(legs, start)
    planMishaps(day, times, createRandom(104_729 * seed), 40)
    try {
      await checkAgreement(day, await playDay(day, times))
    } catch (error) {
      // The message gains the day's notes, while `cause` keeps the original stack.
      throw new Error(`${(error as Error).message}\n${day.notes.join('\n')}`, { cause: error })
    }
  },
  600_000,
)
