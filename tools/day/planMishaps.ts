/*
 * Schedules random faults of the phones, the backend and the module, and a repair for each. The
 * kind, phone, time, length and value are drawn while planning, but the fault itself begins when
 * day.plan reaches its minute. A mishap that finds nothing to do returns undefined and then gets
 * neither a note nor a repair. Backend faults share one flag, so they can't overlap.
 */
import { corruptResponse, loseResponse, noteOperations, refuse } from 'simulation/testing/faults'
import type { Random } from 'simulation/testing/random'
import { spoil } from '../damage/harms'
import { DriversPhone } from './DriversPhone'
import type { Day } from './openDay'
import type { Times } from './planDay'

/** Plans a number of mishaps for the drivers' working hours. Each one is repaired after a while. */
export function planMishaps(day: Day, times: Times, random: Random, count: number) {
  const kinds = listMishaps(day, random)
  const { dawn, end, night, parked } = times
  // Cuts out the time from 10 minutes after parking until 10 minutes before the night. With parked
  // 1300 and night 1410 the pause is 90, so 1305 stays and 1315 becomes 1405.
  const pause = night - parked - 20
  for (let index = 0; index < count; index++) {
    // The upper bound is lowered by the pause, so that a shifted minute still isn't later than the
    // end.
    const worked = random.number(10 * dawn + 10, 10 * (end - pause)) / 10
    const minute = worked > parked + 10 ? worked + pause : worked
    const phone = random.pick([day.driver, day.coDriver])
    const name = random.pick(Object.keys(kinds) as (keyof typeof kinds)[])
    const minutes = random.pick([0.2, 1, 3, 10, 40, 90])
    const value = random.number(0, 1e6)
    day.plan(minute, async () => {
      const mishap: Mishap | undefined = await kinds[name](phone, value)
      if (!mishap) return
      day.note(`${name} of ${phone.email} for ${minutes} minutes ${mishap.text ?? ''}`)
      // Counted from when the mishap has taken effect, which can be later than its planned minute.
      day.plan(day.getMinute() + minutes, async () => {
        day.note(`${name} of ${phone.email} is over`)
        await mishap.repair()
      })
    })
  }
}

interface Mishap {
  text?: string
  repair: () => unknown
}

/** Each function returns a way to repair its mishap, or undefined if nothing has happened. */
function listMishaps({ module, server }: Day, random: Random) {
  const asked = noteOperations(server)
  let isHarmed = false
  /** Only one fault at a time, because a repair restores how the backend answered before. */
  const harm = (value: number, begin: (operation: string) => () => void): Mishap | undefined => {
    // A second backend fault is dropped, not postponed.
    if (isHarmed) return undefined
    isHarmed = true
    // The value serves as an index: with 4 noted operations, 10 picks the third.
    const text = [...asked][value % asked.size]
    const end = begin(text)
    return {
      text,
      repair() {
        end()
        isHarmed = false
      },
    }
  }
  return {
    async powerLoss(phone) {
      if (!phone.isOn) return undefined
      await phone.switchOff({ isSudden: true })
      return { repair: () => phone.isOn || phone.start() }
    },
    async fullDisk(phone) {
      if (!phone.isOn) return undefined
      await phone.limitDisk(1)
      return { repair: () => phone.isOn && phone.limitDisk(2 ** 30) }
    },
    async wrongClock(phone, value) {
      // Remainders from 0 to 50 become shifts from -25 to 25 minutes.
      const minutes = (value % 51) - 25
      phone.moveClock(minutes)
      return { text: `${minutes}`, repair: () => phone.moveClock(0) }
    },
    async noNetwork(phone) {
      phone.network.isOff = true
      return {
        repair() {
          phone.network.isOff = false
        },
      }
    },
    async refusal(_, value) {
      const code = ['InternalError', 'ValidationError', 'NodeNotFound'][value % 3]
      return harm(value, operation => refuse(server, operation, code))
    },
    nonsense: async (_, value) =>
      harm(value, operation => corruptResponse(server, operation, data => spoil(data, random))),
    lostAnswers: async (_, value) => harm(value, operation => loseResponse(server, operation)),
    async lostModule(_, value) {
      // The module gets the length of the outage itself, so the repair is empty and the drawn
      // minutes only delay the closing note.
      module.loseLink(1000 * [20, 200, 400, 2000][value % 4])
      return { repair() {} }
    },
    async madModule(_, value) {
      module.sendGarbage()
      module.fallSilent(1000 * [0, 30, 300][value % 3])
      return { repair() {} }
    },
    /** The phone sends everything first, because unsent changes would stay on it. */
    async takenOver(phone) {
      if (!phone.isOn || !(await phone.hasSentAll())) return undefined
      const other = new DriversPhone(phone.email, server, module)
      await other.start()
      try {
        // If the login fails, the second phone must go off again, since no repair will do it.
        await other.logIn()
      } catch {
        await other.switchOff()
        return undefined
      }
      await phone.noticesTakeover()
      return { repair: () => other.switchOff() }
    },
  } satisfies Record<string, (phone: DriversPhone, value: number) => Promise<Mishap | undefined>>
}
