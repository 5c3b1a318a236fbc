import { createDeferred, type Deferred } from 'app/core/async/Deferred'
import { getLogger } from 'app/core/logging'

const logger = getLogger('app.services.eld.adaptors.pt')

/** Sends commands and waits for answers. An answer completes all waiting commands of its name. */
export class Commands {
  private readonly waiting = new Map<string, Set<Deferred>>()

  constructor(readonly send: (text: string) => Promise<void>) {}

  /** Resolves to false on a timeout, or rejects if `failOnTimeout` is set. */
  async run(text: string, timeoutMs: number, failOnTimeout = false): Promise<boolean> {
    const name = text.split('&')[0]
    const reply = createDeferred()
    const replies = this.waiting.get(name) ?? new Set()
    this.waiting.set(name, replies.add(reply))
    const timeout = new Error('timeout')
    const timer = setTimeout(() => reply.reject(timeout), timeoutMs)
    try {
      await Promise.race([reply.promise, this.send(text).then(() => reply.promise)])
      return true
    } catch (error) {
      if (error !== timeout) throw error
      logger.debug(`timed out waiting for response to ${text}`)
      if (failOnTimeout) throw error
      return false
    } finally {
      clearTimeout(timer)
      replies.delete(reply)
    }
  }

  answer(name: string) {
    for (const reply of this.waiting.get(name) ?? []) reply.resolve()
  }

  isWaitingFor(name: string) {
    return !!this.waiting.get(name)?.size
  }

  /** Rejects all waiting commands, because the module is gone. */
  cancel() {
    for (const replies of this.waiting.values())
      for (const reply of replies) reply.reject(new Error('lost connection'))
  }
}
