import type { ChatMessage } from 'app/models/messaging/Messaging'
import { isSameMessage } from 'app/models/messaging/mergeMessages'
import type { AsyncAction } from 'app/types'
import { deleteUnsent } from './queue'
import { SEND_SUCCESS } from './types'

/** Removes messages that have arrived from the queue, even if sending them seemed to fail. */
export const acknowledge =
  (arrived: readonly ChatMessage[]): AsyncAction =>
  async ({ dispatch, getState }) => {
    for (const message of getState().messages.unsentMessages) {
      const copy = arrived.find(other => isSameMessage(other, message))
      if (copy) await dispatch(removeSent(message, copy.index!))
    }
  }

/** Marks a message as sent, with its index in the channel. */
export const removeSent =
  (message: ChatMessage, index: number): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: SEND_SUCCESS, chatMessage: message.clone({ index, sendStatus: 'sent' }) })
    await dispatch(deleteUnsent(message))
  }
