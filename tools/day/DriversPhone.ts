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
import { pass, passUntil } from 'simulation/testing/clock'
import { createClientOf } from 'simulation/testing/office'
import { makeFast } from 'simulation/testing/startInTruck'
import { connectTo } from 'simulation/truck/connectTo'
import type { PtModule } from 'simulation/truck/PtModule'
import { Simulator } from 'simulation/truck/Simulator'
import { bind, type Surroundings, within } from './separatePhones'

type App = ReturnType<typeof startApplication>

/** One of several phones in a truck, each with a driver of its own. */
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

  /** The same for what needs more of the phone. */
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

  /** Does what the phone needs so that its driver can go on. */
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

  /** Another phone has logged the driver in, and ends the work of this one. */
  noticesTakeover() {
    return until(() => !this.getState().user?.isLoggedIn)
  }

  /** With less than it has, the database can't grow. */
  async limitDisk(pages: number) {
    await this.do(({ services: { db } }) =>
      db.dispatch(tx => tx.executeSql(`PRAGMA max_page_count=${pages}`)),
    )
  }

  /** Until the next start. What is under way is lost when the phone has no power left. */
  async switchOff({ isSudden = false } = {}) {
    const { folder } = this.surroundings
    const kept = isSudden ? copyDataFolder(folder) : folder
    await passUntil(within(this.surroundings, () => this.app.end()))
    this.hasEnded = true
    this.surroundings = { ...this.surroundings, folder: kept }
  }

  /** Lets the phone's clock be ahead. */
  moveClock(minutes: number) {
    this.surroundings.leadMs = 60_000 * minutes
  }

  /** The module and the back-end have clocks of their own. */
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

/** The disk's time is not that of the test, which goes on slowly meanwhile. */
async function waitFor<T>(work: Promise<T>) {
  let isOver = false
  const end = () => {
    isOver = true
  }
  work.then(end, end)
  for (let round = 0; !isOver; round++) {
    await setTimeout(1)
    if (round > 1000) await pass({ seconds: 1 })
  }
  return work
}
