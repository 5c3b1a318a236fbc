import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseEnv } from 'node:util'

const file = join(import.meta.dirname, '../.env')

/** Returns the settings named in `.env`. Values from the environment override those in the file. */
export const buildSettings = () =>
  Object.fromEntries(
    Object.entries(parseEnv(readFileSync(file, 'utf8')))
      .filter(([name]) => !name.startsWith('EXPO_'))
      .map(([name, value]) => [name, process.env[name] ?? value]),
  )
