import { fcmMessageReceived } from 'app/actions/app'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { FcmMessage } from 'app/models/ModelRegistry'
import { SimChannel } from 'app/services/eld/channels/SimChannel'
import { DeviceManager } from 'app/services/eld/DeviceManager'
import type { AsyncAction } from 'app/types'
import type { BackendServer } from 'simulation/backend/BackendServer'
import type { Notice } from 'simulation/backend/Call'
import { SwitchedNetwork } from 'simulation/backend/SwitchedNetwork'
import { demoDriver } from 'simulation/backend/seed'
import { copyDataFolder, createDataFolder, startApplication } from 'simulation/testing/application'
import { passUntil } from 'simulation/testing/clock'
import { createClientOf } from 'simulation/testing/office'
import { makeFast } from 'simulation/testing/startInTruck'
import { connectTo } from 'simulation/truck/connectTo'
import type { PtModule } from 'simulation/truck/PtModule'
import { Simulator } from 'simulation/truck/Simulator'
import { bind, type Surroundings, within } from './separatePhones'

/** One of several phones in a truck, each with a driver of its own. */
export class DriversPhone {
  readonly network = new SwitchedNetwork()
  private surroundings: Surroundings = { folder: createDataFolder(), leadMs: 0 }
  private app!: ReturnType<typeof startApplication>

  constructor(
    readonly email: string,
    private readonly server: BackendServer,
    private readonly module: PtModule,
  ) {
    server.addListener('notice', ({ data, installId }: Notice) => {
      if (installId !== this.getState().app.appInstall?.installId || this.network.isOff) return
      const message = new FcmMessage({ data: { ...data } })
      within(this.surroundings, () => this.app.dispatch(fcmMessageReceived(message)))
    })
  }

  get getState() {
    return this.app.getState
  }

  async start() {
    await within(this.surroundings, async () => {
      const devices = new DeviceManager()
      devices.addChannel('sim', new SimChannel(this.reachModule()))
      const backend = createClientOf(this.server, this.network)
      this.app = startApplication({ backend, devices }, this.surroundings.folder)
      await this.app.hasStarted()
      await makeFast(this.app.services)
    })
  }

  act<T>(action: AsyncAction<T>): Promise<T> {
    return within(this.surroundings, () => this.app.dispatch(action))
  }

  /** The same for what needs more of the phone. */
  do<T>(action: (app: typeof this.app) => Promise<T>): Promise<T> {
    return within(this.surroundings, () => action(this.app))
  }

  async logIn() {
    await this.act(login({ ...demoDriver, email: this.email, force: true }))
    await this.act(markUserAsLoggedIn())
  }

  /** Until the next start. What is under way is lost when the phone has no power left. */
  async switchOff({ isSudden = false } = {}) {
    const { folder } = this.surroundings
    const kept = isSudden ? copyDataFolder(folder) : folder
    await passUntil(within(this.surroundings, () => this.app.end()))
    this.surroundings = { ...this.surroundings, folder: kept }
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
