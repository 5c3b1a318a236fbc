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

  /** Something may happen to the stored logs meanwhile. */
  async restart(damage?: (folder: string) => Promise<void>) {
    const { isOff } = this.network
    await this.do(({ end }) => end())
    try {
      await damage?.(this.surroundings.folder)
    } finally {
      // What is damaged already can't always be changed.
      await this.start({ isOff })
    }
  }

  /** Its power goes after so many steps of the work. What it has asked of the back-end is done. */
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

  /** Lets something happen after so many steps of the work, or after all. */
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

  /** Lets its clock be ahead. */
  moveClock(minutes: number) {
    this.surroundings.leadMs = 60_000 * minutes
  }

  /** The driver takes it in hand. */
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
   * One that hears that the driver was elsewhere logs out by itself. If time passed while it asks the
   * back-end, the phone would take its clock to be wrong.
   */
  get isAtRest() {
    return !this.app.getState().busy.isBusy && this.openRequests === 0
  }

  /** Tells of each request that is sent or answered, and of each transaction. */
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
      // The chat waits for messages.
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
