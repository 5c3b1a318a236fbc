import type { ChatListener } from '../types'

/** How many seconds before its end a token is renewed. Leaves time for several tries. */
const RENEWAL_TIME = 180

/** Reports the outcome of the login and of each new token, and when the next token is due. */
export class TokenReporter {
  private awaited: 'login' | 'tokenUpdate' | null = 'login'
  private hasLoginFailed = false
  /** How long the token was valid when it was new, in seconds. */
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

  /** Reports that the server can't be reached. The login can still succeed later. */
  fail() {
    if (this.awaited !== 'login' || this.hasLoginFailed) return
    this.hasLoginFailed = true
    this.listener.emit('loginFailure', undefined)
  }

  /** Requests the next token, once per token. The code that fetches it retries automatically. */
  private askForNext() {
    if (this.isNextDue) return
    this.isNextDue = true
    this.listener.emit('tokenWillExpire', undefined)
  }
}
