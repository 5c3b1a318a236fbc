/*
 * Plays one random drive per seed with its incidents, then compares the driver's logs with a
 * second Truck built from the same legs. Lost connections are collected along the way, because
 * compareDrive excuses the driver's own choices during them. The phone is replaced after each
 * incident, so the logs come from the last one.
 */
import { advanceTime } from 'simulation/testing/clock'
import { startInTruck } from 'simulation/testing/startInTruck'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'
import { causeIncident, type Phone } from './causeIncident'
import { compareDrive, type Span } from './compareDrive'
import { planDrive } from './planDrive'

// `DRIVES=100 SEED=1 npx vitest run tools/drives` takes several minutes.
const { DRIVES = 2, SEED = 1 } = process.env
/**
 * With DRIVES=3 and SEED=5 the seeds are 5, 6 and 7.
 */
const seeds = Array.from({ length: Number(DRIVES) }, (_, index) => Number(SEED) + index)

const startTime = Date.parse('2024-01-15T08:00-06:00')
/** How many seconds may be missing or extra after each incident. */
const allowedSeconds = 5

test.each(seeds)(
  'drive %i is recorded, whatever happens to the connection and whatever the driver chooses',
  async seed => {
    const { legs, incidents, minutes, minutesLate } = planDrive(seed)
    let phone: Phone = await startInTruck('08:00', legs, { secondsLate: 60 * minutesLate })
    const losses: Span[] = []
    for (const incident of incidents) {
      // Skip incidents that would start during another one.
      if (Date.now() > toMs(incident.minute)) continue
      await advanceTimeTo(incident.minute)
      // Losses use the truck's shifted time, like the truck and endTime below: 10 minutes late,
      // 08:30 becomes 08:20.
      const from = Date.now() - 60_000 * minutesLate
      if (incident.kind.startsWith('lostLink'))
        losses.push({ from, to: from + 1000 * incident.seconds })
      phone = await causeIncident(phone, incident)
    }
    await advanceTimeTo(minutes)

    const truck = new Truck(legs, toMs(-minutesLate))
    const endTime = toMs(minutes - minutesLate)
    const logs = phone.getState().dailyLogs.all
    const { missed, seconds } = compareDrive([logs], truck, endTime, losses)
    const report = JSON.stringify(
      { seconds, legs, incidents, minutesLate, events: phone.getEvents() },
      null,
      1,
    )
    // Two incidents allow 15 seconds, for each of the three counts separately. Skipped incidents
    // count too.
    const limit = allowedSeconds * (1 + incidents.length)
    expect(Math.max(...Object.values(seconds)), report).toBeLessThanOrEqual(limit)
    expect(missed, report).toEqual([0, 0])
  },
  600_000,
)

const toMs = (minute: number) => Math.round(startTime + 60_000 * minute)

/**
 * A minute that has already passed leaves the clock where it is.
 */
const advanceTimeTo = (minute: number) =>
  advanceTime({ milliseconds: Math.max(0, toMs(minute) - Date.now()) })
