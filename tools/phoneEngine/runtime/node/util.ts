/*
 * Compares values with the strict equality of Vitest, and reads settings from text, where A = 'x
 * y' gives { A: 'x y' }.
 */
import { equals } from '@vitest/expect'

export const isDeepStrictEqual = (a: unknown, b: unknown) => equals(a, b, [], true)

/**
 * Lines that don't fit the pattern, such as those starting with #, are skipped. If a name comes
 * twice, the last value wins.
 */
export const parseEnv = (text: string) =>
  Object.fromEntries(
    [...text.matchAll(/^ *(\w+) *= *(.*?) *$/gm)].map(([, name, value]) => [
      name,
      value.replace(/^(['"`])(.*)\1$/, '$2'),
    ]),
  )
