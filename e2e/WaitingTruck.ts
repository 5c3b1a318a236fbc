import { sleep } from 'app/core/async/sleep'
import type { Page } from 'playwright-core'
import { drives } from 'simulation/truck/drives'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { findStore } from './appStore'
import type { DayClock } from './DayClock'

const standing: Leg = { minutes: 1 }
/** A phone takes a record that is half an hour off for one of a wrong clock. */
const longestLeap = 29
/**
 * A leap moves the truck before the phones, for which its stop would lie in the future. So it drives on
 * for a moment, and tells them where it is.
 */
const lastMs = 3000

/** Stands near Kansas City, and drives on north when its driver says so. */
export class WaitingTruck {
  private truck = new Truck([standing], Date.now(), drives.trip.start)
  readonly module = new PtModule(this.truck, { streamMs: 250 })

  constructor(private readonly clock: DayClock) {}

  /** For so many minutes by the day's clock. */
  async drive(page: Page, minutes: number, onTheWay?: () => Promise<unknown>) {
    const end = Date.now() + 60_000 * minutes - lastMs
    this.play(drives.trip.legs[1])
    await page.getByText('IN MOTION').waitFor()
    await onTheWay?.()
    const store = await findStore(page)
    for (let left = end - Date.now(); left > 0; left = end - Date.now()) {
      await this.clock.leap(Math.min(longestLeap, left / 60_000))
      // Until then the phone only knows how things stood.
      await page.waitForFunction(
        ([{ getState }, time]) =>
          getState().device.lastStreamedRecord!.time!.epochMilliseconds >= time,
        [store, Date.now()] as const,
      )
    }
    await sleep(lastMs)
    this.play(standing)
    await page.getByText('STATIONARY').waitFor()
  }

  /** With its engine off, so that nothing happens for any time. */
  async rest(page: Page, minutes: number) {
    this.play({ ...standing, isEngineRunning: false })
    const store = await findStore(page)
    await page.waitForFunction(({ getState }) => !getState().vehicle!.isEngineRunning, store)
    this.module.fallSilent(Number.POSITIVE_INFINITY)
    await this.clock.leap(minutes)
    this.module.fallSilent(0)
  }

  /** Nobody reaches its module for so long. */
  async loseModule(page: Page, minutes: number) {
    const online = page.getByRole('button', { name: 'Device status: ONLINE' })
    this.module.loseLink(60_000 * minutes)
    await online.waitFor({ state: 'detached' })
    await this.clock.leap(minutes)
    await online.waitFor()
  }

  private play(...legs: readonly Leg[]) {
    const { time, ...reading } = this.truck.read(Date.now())
    this.truck = new Truck(legs, time, reading)
    this.module.enter(this.truck)
  }
}
