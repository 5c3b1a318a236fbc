import { sleep } from 'app/core/async/sleep'
import type { Page } from 'playwright-core'
import { drives } from 'simulation/truck/drives'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { findStore } from './appStore'
import type { DayClock } from './DayClock'

const parked: Leg = { minutes: 1 }
/** In minutes. If a record's time is half an hour off, the phone thinks that a clock is wrong. */
const longestLeap = 29
/**
 * How long the truck continues driving after the last jump of the clock, to report its position.
 * The truck jumps before the phones do, so if it stopped immediately, its stop would be in the
 * phones' future.
 */
const lastMs = 3000

/** A truck that is parked near Kansas City, and drives west whenever the test wants it to. */
export class WaitingTruck {
  private truck = new Truck([parked], Date.now(), drives.trip.start)
  readonly module = new PtModule(this.truck, { streamMs: 250 })

  constructor(private readonly clock: DayClock) {}

  /** Drives for this many minutes of the test's clock. */
  async drive(page: Page, minutes: number, whileDriving?: () => Promise<unknown>) {
    const end = Date.now() + 60_000 * minutes - lastMs
    this.play(drives.trip.legs[1])
    await page.getByText('IN MOTION').waitFor()
    await whileDriving?.()
    const store = await findStore(page)
    for (let left = end - Date.now(); left > 0; left = end - Date.now()) {
      await this.clock.leap(Math.min(longestLeap, left / 60_000))
      // Wait for the phone to receive a record from after the jump.
      await page.waitForFunction(
        ([{ getState }, time]) =>
          getState().device.lastStreamedRecord!.time!.epochMilliseconds >= time,
        [store, Date.now()] as const,
      )
    }
    await sleep(lastMs)
    this.play(parked)
    await page.getByText('STATIONARY').waitFor()
  }

  /** Stays parked with the engine off, so that any length of time can pass without an event. */
  async rest(page: Page, minutes: number) {
    this.play({ ...parked, isEngineRunning: false })
    const store = await findStore(page)
    await page.waitForFunction(({ getState }) => !getState().vehicle!.isEngineRunning, store)
    this.module.fallSilent(Number.POSITIVE_INFINITY)
    await this.clock.leap(minutes)
    this.module.fallSilent(0)
  }

  /** Makes the truck's module unreachable for this many minutes. */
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
