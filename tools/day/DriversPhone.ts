import { setTimeout } from 'node:timers/promises'
import { fcmMessageReceived } from 'app/actions/app'
import { login } from 'app/actions/onboarding'
import {
  markUserAsLoggedIn,
  markUserAsLoggedOut,
  resumeAfterFailedLogout,
} from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { FcmMessage } from 'app/models/ModelRegistry'
import { SimChannel } from 'app/services/eld/channels/SimChannel'
import { DeviceManager } from 'app/services/eld/DeviceManager'
import type { AsyncAction } from 'app/types'
import type { BackendServer } from 'simulation/backend/BackendServer'
import type { Notice } from 'simulation/backend/Call'
import { SwitchedNetwork } from 'simulation/backend/SwitchedNetwork'
import { demoDriver } from 'simulation/backend/seed'
import { copyDataFolder, createDataFolder, startApplication } from 'simulation/testing/application'
import { until } from 'simulation/testing/chat'
import { advanceTime, runTimersUntil } from 'simulation/testing/clock'
import { createClientOf } from 'simulation/testing/office'
import { makeFast } from 'simulation/testing/startInTruck'
import { connectTo } from 'simulation/truck/connectTo'
import type { PtModule } from 'simulation/truck/PtModule'
import { Simulator } from 'simulation/truck/Simulator'
import { bind, type Surroundings, within } from './separatePhones'

type App = ReturnType<typeof startApplication>

/** One of several phones in a truck, each with its own driver. */
export class DriversPhone {
  readonly network = new SwitchedNetwork()
  private surroundings: Required<Surroundings> = { folder: createDataFolder(), leadMs: 0 }
  private app!: App
  private hasEnded = false

  constructor(
    readonly email: string,
    private readonly server: BackendServer,
    private readonly module: PtModule,
  ) {
    server.addListener('notice', ({ data, installId }: Notice) => {
      if (
        !this.isOn ||
        installId !== this.getState().app.appInstall?.installId ||
        this.network.isOff
      )
        return
      const message = new FcmMessage({ data: { ...data } })
      within(this.surroundings, () => this.app.dispatch(fcmMessageReceived(message)))
    })
  }

  get getState() {
    return this.app.getState
  }

  get isOn() {
    return this.app !== undefined && !this.hasEnded
  }

  async start() {
    await within(this.surroundings, async () => {
      const devices = new DeviceManager()
      devices.addChannel('sim', new SimChannel(this.reachModule()))
      const backend = createClientOf(this.server, this.network)
      this.app = startApplication({ backend, devices }, this.surroundings.folder)
      this.hasEnded = false
      await this.app.hasStarted()
      await makeFast(this.app.services)
    })
  }

  act<T>(action: AsyncAction<T>): Promise<T> {
    return this.do(({ dispatch }) => dispatch(action))
  }

  /** Runs an action that needs more of the phone than `dispatch`. */
  do<T>(action: (app: App) => Promise<T>): Promise<T> {
    return waitFor(within(this.surroundings, () => action(this.app)))
  }

  async logIn() {
    await this.act(login({ ...demoDriver, email: this.email, force: true }))
    await this.act(markUserAsLoggedIn())
  }

  async logOut() {
    try {
      await this.act(markUserAsLoggedOut())
    } catch (error) {
      await this.act(resumeAfterFailedLogout())
      throw error
    }
  }

  /** Does what the phone needs for its driver to continue. */
  async recover() {
    if (this.isOn && this.getState().app.fatalError) await this.switchOff()
    if (!this.isOn) await this.start()
    if (!this.getState().user?.isLoggedIn) await this.logIn()
  }

  async hasSentAll() {
    try {
      await this.act(forceSync())
      return this.getState().sync.resources.length === 0
    } catch {
      return false
    }
  }

  /** Waits until the phone notices that the driver has logged in on another one. */
  noticesTakeover() {
    return until(() => !this.getState().user?.isLoggedIn)
  }

  /** Limits the database to a number of pages. If it already has more, it can't grow. */
  async limitDisk(pages: number) {
    await this.do(({ services: { db } }) =>
      db.dispatch(tx => tx.executeSql(`PRAGMA max_page_count=${pages}`)),
    )
  }

  /** Switches the phone off until the next start. If power is lost suddenly, so is unsaved work. */
  async switchOff({ isSudden = false } = {}) {
    const { folder } = this.surroundings
    const kept = isSudden ? copyDataFolder(folder) : folder
    await runTimersUntil(within(this.surroundings, () => this.app.end()))
    this.hasEnded = true
    this.surroundings = { ...this.surroundings, folder: kept }
  }

  /** Sets how far the phone's clock is ahead. */
  moveClock(minutes: number) {
    this.surroundings.leadMs = 60_000 * minutes
  }

  /** Connects the phone to the module, which has its own clock, as does the backend. */
  private reachModule() {
    const near = connectTo(new Simulator([this.module]))
    return {
      open: ((url, protocol, { onOpen, onMessage, onError, onClose }) => {
        const listener = {
          onOpen: bind(onOpen),
          onMessage: bind(onMessage),
          onError: bind(onError),
          onClose: bind(onClose),
        }
        const socket = within(undefined, () => near.open(url, protocol, listener))
        return {
          send: text => within(undefined, () => socket.send(text)),
          close: () => within(undefined, () => socket.close()),
        }
      }) satisfies typeof near.open,
    }
  }
}

/** Waits for work that uses the disk. If that takes long, the test's clock moves on slowly. */
async function waitFor<T>(work: Promise<T>) {
  let isOver = false
  const end = () => {
    isOver = true
  }
  work.then(end, end)
  for (let round = 0; !isOver; round++) {
    await setTimeout(1)
    if (round > 1000) await advanceTime({ seconds: 1 })
  }
  return work
}
