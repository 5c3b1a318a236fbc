import { readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'
import type { BuildConfig } from './types'

const settings = parseEnv(readFileSync(new URL('../../../.env', import.meta.url), 'utf8'))

export const buildConfig = Object.fromEntries(
  Object.entries(settings).map(([name, value]) => [name, process.env[name] ?? value]),
) satisfies BuildConfig
