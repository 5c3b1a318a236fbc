/*
 * Plays one game of 100 steps per seed, and adds the notes of a failed game to its error.
 */
import { test } from 'vitest'
import { playTrips } from './playTrips'

// `GAMES=100 SEED=1 npx vitest run tools/trips` takes several minutes.
const { GAMES = 2, SEED = 1 } = process.env
/**
 * With `GAMES=3 SEED=5`, the seeds are 5, 6 and 7.
 */
const seeds = Array.from({ length: Number(GAMES) }, (_, index) => Number(SEED) + index)

test.each(seeds)(
  'drivers finish all trips and their paperwork arrives once, whatever the office and the network do (%i)',
  async seed => {
    const notes: string[] = []
    try {
      await playTrips(seed, 100, text => notes.push(text))
    } catch (error) {
      throw new Error(`${(error as Error).message}\n${notes.join('\n')}`, { cause: error })
    }
  },
  600_000,
)
