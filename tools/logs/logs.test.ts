/*
 * Plays a whole game for each seed and passes if none throws. The notes of a failed game are added
 * to its error, to show the steps that led there.
 */
import { test } from 'vitest'
import { playGame } from './playGame'

// `GAMES=100 SEED=1 npx vitest run tools/logs` takes several minutes.
const { GAMES = 3, SEED = 1 } = process.env
/**
 * Variables from the environment are text; without Number, SEED=5 would give 50, 51 and 52.
 */
const seeds = Array.from({ length: Number(GAMES) }, (_, index) => Number(SEED) + index)

test.each(seeds)(
  'a driver who changes phones has the same logs on all of them, with each entry once (%i)',
  async seed => {
    const notes: string[] = []
    try {
      await playGame(seed, text => notes.push(text))
    } catch (error) {
      throw new Error(`${(error as Error).message}\n${notes.join('\n')}`, { cause: error })
    }
  },
  600_000,
)
