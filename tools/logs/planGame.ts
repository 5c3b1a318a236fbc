import { createRandom } from 'simulation/testing/random'
import type { deeds } from './deeds'
import type { incidents } from './incidents'

/** Something that the driver does on a phone, or that happens to the phone or the backend. */
export interface Step {
  /** Minutes since the previous step. */
  minutes: number
  kind: keyof typeof deeds | keyof typeof incidents
  /** The index of the phone. */
  phone: number
  /** Varies the details of the step. */
  value: number
}

/** Repeated names are chosen more often. */
const actionKinds: readonly (keyof typeof deeds)[] = [
  ...(['work', 'work', 'work', 'work', 'drive', 'drive', 'correct', 'remove'] as const),
  ...(['editHeader', 'editHeader', 'sign', 'findDrive', 'answer', 'answer'] as const),
]

/** What may happen after each action, and how often, in percent. */
const happenings: readonly (readonly [keyof typeof incidents, percent: number])[] = [
  ['requestChange', 10],
  ['changeLogDays', 3],
  ['enterMeanwhile', 15],
  ['passMidnight', 8],
  ['meet', 8],
  ['moveClock', 4],
  ['restart', 6],
  ['die', 8],
  ['damage', 8],
]

/** Plans a driver who changes phones, often without tidying up. It only depends on the seed. */
export function planGame(seed: number) {
  const random = createRandom(104_729 * seed)
  const chance = (percent: number) => random.number(1, 100) <= percent
  const steps: Step[] = []
  const pickPause = () => {
    // Days off, or a rest, or a short pause.
    if (chance(2)) return random.number(3000, 30_000)
    return chance(12) ? random.number(300, 1200) : random.number(2, 70)
  }
  const add = (kind: Step['kind'], minutes?: number) => {
    steps.push({ minutes: minutes ?? pickPause(), kind, phone, value: random.number(0, 1e5) })
  }
  const phoneCount = chance(80) ? 2 : 3
  let phone = random.number(0, phoneCount - 1)
  const offline = new Set<number>()
  const setOffline = (isOff: boolean) => {
    if (offline.has(phone) === isOff) return
    add(isOff ? 'loseNetwork' : 'findNetwork', 2)
    if (isOff) offline.add(phone)
    else offline.delete(phone)
  }

  for (let visits = random.number(2, 5); visits > 0; visits--) {
    // An offline phone doesn't know that the driver has logged in elsewhere.
    if (!offline.has(phone) || chance(40)) {
      setOffline(false)
      if (chance(60)) add('harmBackend', 2)
      add('logIn')
      if (chance(40)) add('stopBackendFault', 2)
      if (chance(50)) setOffline(true)
    }
    for (let count = random.number(1, 5); count > 0; count--) {
      add(random.pick(actionKinds))
      if (!offline.has(phone) && chance(30)) add('sync', 1)
      if (!offline.has(phone) && chance(20))
        add(random.pick(['harmBackend', 'stopBackendFault'] as const), 1)
      for (const [kind, percent] of happenings) if (chance(percent)) add(kind)
    }
    if (chance(40)) add('stopBackendFault', 1)
    if (chance(30)) {
      setOffline(false)
      add('sync')
    }
    if (chance(45)) add('logOut')
    else if (chance(80)) setOffline(true)
    if (chance(85)) phone = (phone + random.number(1, phoneCount - 1)) % phoneCount
  }
  return { phoneCount, steps }
}
