import { sleep } from 'app/core/async/sleep'
import { ChatError } from 'app/models/ChatError'
import { connectivity } from 'app/platform/connectivity'
import { decimal, type Field, flag, json, list, object, text } from 'app/services/backend/selection'
import type { ChatListener } from '../types'
import type { ChatRequests } from './ChatRequests'
import { HOLDING_TIME, type News } from './protocol'
import { TokenReporter } from './TokenReporter'

/** The pauses after several failures in a row, in milliseconds. */
const PAUSES = [1000, 2000, 5000, 10_000, 20_000, 40_000, 60_000]

/** The shortest time between requests to a server without news, in milliseconds. */
const SHORTEST_TURN = 1000

/** `ChatService` checks the values of the events. */
const newsFields = object({
  cursor: text,
  isAnew: flag,
  events: list({ event: text, value: json }) as Field<News['events'][number][]>,
  tokenExpiresIn: decimal,
})

/** Always keeps a request for news open, and reports the news. */
export class NewsReader {
  private readonly token: TokenReporter
  private readonly stopListening: () => void
  private cursor: string | null = null
  /** The IDs of all channels that the driver has been in. */
  private readonly channels = new Set<string>()
  private isClosed = false
  /** Aborts the current request or pause. */
  private turn = new AbortController()
  /**
   * True if the last response was valid and nothing has changed since. The server may then hold the
   * next request open.
   */
  private isSound = false
  private failures = 0

  constructor(
    private readonly requests: ChatRequests,
    private readonly listener: ChatListener,
  ) {
    this.token = new TokenReporter(listener)
    // A phone can report the same state several times.
    let wasOnline: boolean | undefined
    this.stopListening = connectivity.listen(isOnline => {
      if (isOnline === wasOnline) return
      wasOnline = isOnline
      this.failures = 0
      this.askAgain()
    })
    void this.run()
  }

  updateToken(token: string) {
    this.requests.token = token
    this.token.replace()
    this.askAgain()
  }

  close() {
    this.isClosed = true
    this.stopListening()
    this.turn.abort()
  }

  private askAgain() {
    this.isSound = false
    this.turn.abort()
  }

  private async run() {
    while (!this.isClosed) {
      this.turn = new AbortController()
      const { signal } = this.turn
      const pause = await this.read(signal).catch(error =>
        signal.aborted ? 0 : this.takeFailure(error),
      )
      await sleep(pause, signal)
    }
  }

  /** Requests news and reports it. Returns the pause before the next request, in milliseconds. */
  private async read(signal: AbortSignal) {
    const { cursor, isSound: mayBeHeld } = this
    const shortestTurn = sleep(SHORTEST_TURN, signal)
    const news = await this.requests.ask('news', { cursor, mayBeHeld }, newsFields, {
      signal,
      holdingTime: mayBeHeld ? HOLDING_TIME : 0,
    })
    if (signal.aborted) return 0
    this.isSound = true
    this.failures = 0
    this.cursor = news.cursor
    this.listener.setConnectionState('connected')
    this.token.accept(news.tokenExpiresIn)
    // Ignore a response that has arrived before.
    const isNew = news.cursor !== cursor
    if (isNew) this.tell(news)
    const isAsExpected = isNew && (cursor === null || !news.isAnew)
    if (!isAsExpected) await shortestTurn
    return 0
  }

  private tell({ isAnew, events }: Pick<News, 'isAnew' | 'events'>) {
    const unnamed = new Set(isAnew ? this.channels : [])
    for (const { event, value } of events) {
      if (event === 'channelJoined' && value) {
        this.channels.add(value.sid)
        unnamed.delete(value.sid)
      }
      this.listener.emit(event, value)
    }
    // Channels that weren't listed may be gone. Loading them shows if they are.
    for (const sid of unnamed) this.listener.emit('channelJoined', { sid })
  }

  /** Reports a failed request. Returns the pause before the next one, in milliseconds. */
  private takeFailure(error: unknown) {
    const wasSound = this.isSound
    this.isSound = false
    const isRefused = ChatError.matchesCode(error, ChatError.TokenRefused)
    // Proxies between the phone and the server sometimes cut off requests that are held open.
    if (wasSound && !isRefused) return SHORTEST_TURN
    this.listener.setConnectionState(isRefused ? 'denied' : 'disconnected')
    if (isRefused) this.token.refuse()
    else this.token.fail()
    const pause = PAUSES[Math.min(this.failures++, PAUSES.length - 1)]
    // Vary the pause, so that the phones don't all reconnect at once when the server is back.
    return pause * (0.5 + Math.random() / 2)
  }
}
