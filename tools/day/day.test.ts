import { test } from 'vitest'
import { checkAgreement } from './checkAgreement'
import { openDay } from './openDay'
import { planDay, start } from './planDay'
import { playDay } from './playDay'

// `DAYS=10 SEED=1 npx vitest run tools/day` goes on for minutes.
const { DAYS = 1, SEED = 1 } = process.env
const seeds = Array.from({ length: Number(DAYS) }, (_, index) => Number(SEED) + index)

test.each(seeds)(
  'day %i ends with the same records everywhere',
  async seed => {
    const { legs, times } = planDay(seed)
    const day = await openDay(legs, start)
    const doings = await playDay(day, times)
    await checkAgreement(day, doings)
  },
  600_000,
)
