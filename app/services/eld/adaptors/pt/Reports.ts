import { getLogger } from 'app/core/logging'
import { readNumber, readTroubleCodes, type TroubleCodes } from './conversions'

const logger = getLogger('app.services.eld.adaptors.pt')

const troubleCodesValidMs = 30 * 60_000
const fuelLevelValidMs = 60_000

interface Timed<T> {
  value: T
  time: number
}

/**
 * Keeps the trouble codes and fuel levels that a module reports between its records. Live records
 * include them for a while.
 */
export class Reports {
  private troubleCodes: Timed<TroubleCodes> | null = null
  /** In percent, by the number of the parameter that reports them. */
  private readonly fuelLevels = new Map<string, Timed<number>>()

  takeTroubleCodes(list: string) {
    const value = readTroubleCodes(list)
    if (!value) logger.debug('invalid or unrecognized SDG')
    this.troubleCodes = value && { value, time: Date.now() }
  }

  takeFuelLevel(report: string) {
    const [parameter, , text, ...rest] = report.split(',')
    const value = readNumber(text)
    if (value === null || rest.length > 0) logger.debug('incorrect number of fields in RSD')
    else this.fuelLevels.set(parameter, { value: (100 * value) / 255, time: Date.now() })
  }

  getValues() {
    return {
      ...getValid(this.troubleCodes, troubleCodesValidMs),
      fuelLevel1: getValid(this.fuelLevels.get('96'), fuelLevelValidMs),
      fuelLevel2: getValid(this.fuelLevels.get('38'), fuelLevelValidMs),
    }
  }
}

function getValid<T>(held: Timed<T> | null | undefined, validMs: number): T | null {
  return held && Date.now() - held.time < validMs ? held.value : null
}
