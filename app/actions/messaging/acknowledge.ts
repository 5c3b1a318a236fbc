import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { ChatMessage } from 'app/models/chat/Messaging'
import { isSameMessage } from 'app/models/chat/mergeMessages'
import { deleteModel } from 'app/services/localStorage/records'
import type { AsyncAction } from 'app/types'
import { SEND_SUCCESS } from './types'

const logger = getLogger('app.actions.messaging')

/** Takes those that the chat has from the queue, whatever was heard of their sending. */
export const acknowledge =
  (arrived: readonly ChatMessage[]): AsyncAction =>
  async ({ dispatch, getState }) => {
    for (const message of getState().messages.unsentMessages) {
      const copy = arrived.find(other => isSameMessage(other, message))
      if (copy) await dispatch(removeSent(message, copy.index!))
    }
  }

/** The message has its place in the channel. */
export const removeSent =
  (message: ChatMessage, index: number): AsyncAction =>
  async ({ db, dispatch }) => {
    try {
      await db.dispatch(deleteModel(message))
    } catch (error) {
      // After the next start it is looked for in the channel, and found.
      logger.warn(`a sent message stays stored, error=${describeError(error)}`)
    }
    dispatch({ type: SEND_SUCCESS, chatMessage: message.clone({ index, sendStatus: 'sent' }) })
  }
