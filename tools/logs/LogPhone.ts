import { setAppState } from 'app/actions/app'
import { continueLogoutAfterFailure, markUserAsLoggedOut } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { SyncResources } from 'app/models/syncResources'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { copyDataFolder, createDataFolder } from 'simulation/testing/application'
import { logIn, startPhoneOf } from 'simulation/testing/office'
import type { Phone } from 'simulation/testing/twoPhones'
import { within } from '../day/separatePhones'

/** One of the driver's phones. */
export class LogPhone {
  private readonly surroundings = { folder: createDataFolder(), leadMs: 0 }
  private app!: Phone
  private openRequests = 0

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
  get carrier() {
    return this.app.getState().carrier!
  }
  get hasDriver() {
    return this.app.getState().user?.isLoggedIn === true
  }

  do<T>(action: (app: Phone) => Promise<T>) {
    return within(this.surroundings, () => action(this.app))
  }

  async start({ isOff = false } = {}) {
    await within(this.surroundings, async () => {
      this.app = await startPhoneOf(this.server, this.surroundings.folder, { isOff })
      this.countRequests()
    })
  }

  /** Restarts the app. In between, the stored logs can be damaged. */
  async restart(damage?: (folder: string) => Promise<void>) {
    const { isOff } = this.network
    await this.do(({ end }) => end())
    try {
      await damage?.(this.surroundings.folder)
    } finally {
      // Damaging a database that is already damaged can fail.
      await this.start({ isOff })
    }
  }

  /** Cuts the power after some steps of the work. The backend still handles earlier requests. */
  async dieDuring(work: () => Promise<unknown>, steps: number) {
    const { isOff } = this.network
    let kept: string | undefined
    const die = () => {
      kept = copyDataFolder(this.surroundings.folder)
      this.network.isOff = true
    }
    await this.interrupt(work, steps, die)
    await this.do(({ end }) => end())
    this.surroundings.folder = kept!
    await this.start({ isOff })
  }

  /** Calls a function after a number of steps of the work, or after the work if it has fewer. */
  async interrupt(work: () => Promise<unknown>, steps: number, happen: () => unknown) {
    let begun: { result: unknown } | undefined
    const begin = () => {
      begun ??= { result: happen() }
      return begun.result
    }
    const stopWatching = this.watchSteps(() => {
      if (steps-- === 0) begin()
    })
    await work().catch(() => {})
    stopWatching()
    return begin()
  }

  /** Sets how far the phone's clock is ahead. */
  moveClock(minutes: number) {
    this.surroundings.leadMs = 60_000 * minutes
  }

  /** Brings the app to the foreground, as when the driver picks up the phone. */
  async wake() {
    await this.do(async ({ dispatch }) => {
      dispatch(setAppState('background'))
      dispatch(setAppState('active'))
    })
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
   * False while the phone logs out automatically because the driver was elsewhere, and while it
   * waits for the backend. If time passed during a request, the phone would conclude that its clock
   * is wrong.
   */
  get isAtRest() {
    return !this.app.getState().busy.isBusy && this.openRequests === 0
  }

  /** Reports each request that is sent or answered, and each transaction. */
  private watchSteps(onStep: () => void) {
    const { db, network } = this.app
    const { fetch } = network
    network.fetch = async (...args) => {
      onStep()
      try {
        return await fetch.apply(network, args)
      } finally {
        onStep()
      }
    }
    db.addChangeListener(onStep)
    return () => {
      network.fetch = fetch
      db.removeChangeListener(onStep)
    }
  }

  private countRequests() {
    const { network } = this.app
    const fetch = network.fetch.bind(network)
    this.openRequests = 0
    network.fetch = async (server, path, init) => {
      // Skip the chat, whose requests stay open until there is a message.
      if (path.startsWith('/v1/chat/')) return fetch(server, path, init)
      this.openRequests++
      try {
        return await fetch(server, path, init)
      } finally {
        this.openRequests--
      }
    }
  }
}
