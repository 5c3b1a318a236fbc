import type { ChatListener } from '../types'

/** In seconds: long enough to fetch the next token in several tries. */
const RENEWAL_TIME = 180

/** Tells what becomes of the log-in and of each new token, and when the next one is due. */
export class TokenReporter {
  private awaited: 'login' | 'tokenUpdate' | null = 'login'
  private hasLoginFailed = false
  /** In seconds, as it was when the token was new. */
  private lifetime: number | null = null
  private isNextDue = false

  constructor(private readonly listener: ChatListener) {}

  replace() {
    this.awaited ??= 'tokenUpdate'
  }

  accept(expiresIn: number) {
    const { awaited, listener } = this
    this.awaited = null
    if (awaited) {
      this.lifetime = expiresIn
      this.isNextDue = false
    }
    if (awaited === 'login') listener.emit('loginSuccess', undefined)
    if (awaited === 'tokenUpdate') listener.emit('tokenUpdateSuccess', undefined)
    if (expiresIn <= Math.min(RENEWAL_TIME, (this.lifetime ?? 0) / 2)) this.askForNext()
  }

  refuse() {
    if (this.awaited === 'login') {
      this.fail()
    } else if (this.awaited === 'tokenUpdate') {
      this.awaited = null
      this.listener.emit('tokenUpdateFailure', undefined)
    } else {
      this.askForNext()
    }
  }

  /** The server can't be reached. A log-in that has failed can still succeed. */
  fail() {
    if (this.awaited !== 'login' || this.hasLoginFailed) return
    this.hasLoginFailed = true
    this.listener.emit('loginFailure', undefined)
  }

  /** Once for each token: whoever fetches the next one tries again by himself. */
  private askForNext() {
    if (this.isNextDue) return
    this.isNextDue = true
    this.listener.emit('tokenWillExpire', undefined)
  }
}
