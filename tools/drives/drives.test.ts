import { copyDataFolder } from 'simulation/testing/application'
import { pass } from 'simulation/testing/clock'
import { startAgain, startInTruck } from 'simulation/testing/startInTruck'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'
import { compareDrive } from './compareDrive'
import { type Fault, planDrive } from './planDrive'

// `DRIVES=100 SEED=1 npx vitest run tools/drives` goes on for minutes.
const { DRIVES = 2, SEED = 1 } = process.env
const seeds = Array.from({ length: Number(DRIVES) }, (_, index) => Number(SEED) + index)

const startTime = Date.parse('2024-01-15T08:00-06:00')
/** What may be missing or too much after each fault. */
const allowedSeconds = 5

type Phone = Awaited<ReturnType<typeof startAgain>>

test.each(seeds)(
  'drive %i is recorded, whatever happens to phone and link',
  async seed => {
    const { legs, faults, minutes } = planDrive(seed)
    let phone: Phone = await startInTruck('08:00', legs)
    for (const fault of faults) {
      await passTo(fault.minute)
      phone = await suffer(phone, fault)
    }
    await passTo(minutes)

    const truck = new Truck(legs, startTime)
    const endTime = startTime + 60_000 * minutes
    const { missedStarts, ...seconds } = compareDrive(
      [phone.getState().dailyLogs.all],
      truck,
      endTime,
    )
    const report = JSON.stringify({ seconds, legs, faults, events: phone.getEvents() }, null, 1)
    const limit = allowedSeconds * (1 + faults.length)
    expect(Math.max(...Object.values(seconds)), report).toBeLessThanOrEqual(limit)
    expect(missedStarts, report).toBe(0)
  },
  600_000,
)

const passTo = (minute: number) =>
  pass({ milliseconds: Math.max(0, Math.round(startTime + 60_000 * minute - Date.now())) })

async function suffer(phone: Phone, { isKilled, seconds }: Fault) {
  const { module } = phone
  if (!isKilled) {
    module.loseLink(1000 * seconds)
    return phone
  }
  const folder = copyDataFolder(phone.folder)
  await phone.end()
  await pass({ seconds })
  return startAgain({ folder }, module)
}
