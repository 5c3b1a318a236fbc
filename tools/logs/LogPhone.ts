import { continueLogoutAfterFailure, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { SyncResources } from 'app/models/syncResources'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { createDataFolder } from 'simulation/testing/application'
import { logIn, startPhoneOf } from 'simulation/testing/office'
import type { Phone } from 'simulation/testing/twoPhones'
import { vi } from 'vitest'
import { within } from '../day/separatePhones'

/** One of the driver's phones. */
export class LogPhone {
  private readonly folder = createDataFolder()
  private app!: Phone
  private pingCount = 0

  constructor(
    readonly number: number,
    private readonly server: BackendServer,
  ) {}

  get network() {
    return this.app.network
  }
  get logs() {
    return this.app.getState().dailyLogs
  }
  get hasDriver() {
    return this.app.getState().user?.isLoggedIn === true
  }

  do<T>(action: (app: Phone) => Promise<T>) {
    return within({ folder: this.folder, leadMs: 0 }, () => action(this.app))
  }

  async start({ isOff = false } = {}) {
    await within({ folder: this.folder, leadMs: 0 }, async () => {
      this.app = await startPhoneOf(this.server, this.folder, { isOff })
      this.countPings()
    })
  }

  /** Something may happen to the stored logs meanwhile. */
  async restart(damage?: (folder: string) => Promise<void>) {
    const { isOff } = this.network
    await this.do(({ end }) => end())
    try {
      await damage?.(this.folder)
    } finally {
      // What is damaged already can't always be changed.
      await this.start({ isOff })
    }
  }

  async logIn() {
    if (!this.hasDriver) await this.do(logIn)
  }

  async logOut() {
    if (!this.hasDriver) return
    await this.do(({ dispatch }) =>
      dispatch(markUserAsLoggedOut()).catch(() => dispatch(continueLogoutAfterFailure())),
    )
  }

  async sync() {
    if (this.hasDriver)
      await this.do(({ dispatch }) => dispatch(forceSync(Object.values(SyncResources))))
  }

  /**
   * One that hears that the driver was elsewhere logs out by itself. If time passed while it asks for the
   * back-end's, the phone would take its clock to be wrong.
   */
  async comeToRest() {
    const isAtRest = () => !this.app.getState().busy.isBusy && this.pingCount === 0
    await vi.waitUntil(isAtRest, { timeout: 15_000 })
  }

  private countPings() {
    const { network } = this.app
    const fetch = network.fetch.bind(network)
    this.pingCount = 0
    network.fetch = async (server, path, init) => {
      if (path !== '/v1/ping') return fetch(server, path, init)
      this.pingCount++
      try {
        return await fetch(server, path, init)
      } finally {
        this.pingCount--
      }
    }
  }
}
