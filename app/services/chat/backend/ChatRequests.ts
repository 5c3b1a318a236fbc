/*
 * Posts an operation of the chat as JSON and checks the answer with the expected field.
 * `NewsReader` replaces the public token, and later requests of the same login then carry the new
 * one. A failed request gets an error code by its status, while an answer that can't be read
 * counts as a failed connection.
 */
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { ChatError } from 'app/models/ChatError'
import type { Field } from 'app/services/backend/selection'
import type { BackendConnection, HttpResponse } from 'app/services/backend/types'
import type { ChatOperations } from './protocol'

const logger = getLogger('app.services.chat')

/** In milliseconds, for requests that the server doesn't hold open. */
const ANSWER_LIMIT = 15_000

/** Sends requests to the chat server for one login. Every failure is a `ChatError`. */
export class ChatRequests {
  constructor(
    private readonly connection: BackendConnection,
    public token: string,
  ) {}

  async ask<O extends keyof ChatOperations, T>(
    operation: O,
    input: ChatOperations[O][0],
    expected: Field<T>,
    { signal, holdingTime = 0 }: { signal: AbortSignal; holdingTime?: number },
  ): Promise<T> {
    // With a `holdingTime` of 30,000 ms, the timeout is 45,000 ms, which leaves a server that held
    // the request time to answer.
    const request = this.connection.post(`/v1/chat/${operation}`, {
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${this.token}` },
      body: JSON.stringify(input),
      timeout: holdingTime + ANSWER_LIMIT,
      signal,
    })
    const response = await request.catch(error => {
      throw new ChatError(getCode(error), { cause: error })
    })
    const warn = (error: unknown) =>
      logger.warn(
        `the chat's answer makes no sense, operation=${operation} error=${describeError(error)} xrid=${response.xrid}`,
      )
    try {
      // Accessing `json` parses the body and may throw, so it has to stay inside the `try`.
      // Invalid items of a list go to `warn`, and the call still succeeds.
      return expected.read(response.json, operation, warn)
    } catch (error) {
      warn(error)
      throw new ChatError(ChatError.ConnectionFailed, { cause: error })
    }
  }
}

const refusals: Readonly<Record<number, string>> = {
  401: ChatError.TokenRefused,
  404: ChatError.ChannelNotFound,
  413: ChatError.MessageRefused,
  422: ChatError.MessageRefused,
}

function getCode(error: unknown) {
  const response = error instanceof BackendError && (error.response as HttpResponse | undefined)
  // A response without a request ID isn't from the backend, but maybe a Wi-Fi network's login page.
  const refusal = response && response.xrid !== '-' && refusals[response.status]
  // A 500 isn't in the table and ends up here, as does a 401 without a request ID.
  return refusal || ChatError.ConnectionFailed
}
