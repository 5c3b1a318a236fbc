import type { Page } from 'playwright-core'
import { drives } from 'simulation/truck/drives'
import { PtModule } from 'simulation/truck/PtModule'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { findStore } from './appStore'
import type { DayClock } from './DayClock'

/** Its engine is switched off after a while. */
const parked: readonly Leg[] = [{ minutes: 10 }, { minutes: 1, isEngineRunning: false }]
/** A phone takes a record that is half an hour off for one of a wrong clock. */
const longestLeap = 29

/** Stands in Kansas City, and drives on north when its driver says so. */
export class WaitingTruck {
  private truck = new Truck(parked, Date.now(), drives.trip.start)
  readonly module = new PtModule(this.truck, { streamMs: 250 })

  constructor(private readonly clock: DayClock) {}

  /** For so many minutes by the day's clock. */
  async drive(page: Page, minutes: number, onTheWay?: () => Promise<unknown>) {
    const { time, ...reading } = this.truck.read(Date.now())
    const end = time + 60_000 * minutes
    this.truck = new Truck([{ ...drives.trip.legs[1], minutes }, ...parked], time, reading)
    this.module.enter(this.truck)
    await page.getByText('IN MOTION').waitFor()
    await onTheWay?.()
    const store = await findStore(page)
    for (let left = end - Date.now(); left > 0; left = end - Date.now()) {
      await this.clock.leap(Math.min(longestLeap, left / 60_000))
      await hearSince(store, Date.now())
    }
    await page.getByText('STATIONARY').waitFor()
  }

  /** For any time, since nothing of interest happens. */
  async stand(minutes: number) {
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
}

/** Until then the phone only knows how things stood with the truck. */
const hearSince = (store: Awaited<ReturnType<typeof findStore>>, time: number) =>
  store.evaluate(
    ({ getState, subscribe }, time) =>
      new Promise<void>(resolve => {
        const look = () => {
          const last = getState().device.lastStreamedRecord?.time
          if (!last || last.epochMilliseconds < time) return
          unsubscribe()
          resolve()
        }
        const unsubscribe = subscribe(look)
        look()
      }),
    time,
  )
