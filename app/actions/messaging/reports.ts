import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { ChatService } from 'app/services/chat/ChatService'
import type { AsyncAction } from 'app/types'
import { updateChannel } from './channels'

const logger = getLogger('app.actions.messaging')

// What the other members of a channel see of the driver. No caller depends on it, so a failure is
// only logged.

export const setTypingStatus = (channelSid: string, isTyping: boolean) =>
  report(`set typing status to ${isTyping}`, chat => chat.setTypingStatus(channelSid, isTyping))

export const setLastConsumedMessageIndex = (channelSid: string, index: number) =>
  report(`set last consumed message index to ${index}`, chat =>
    chat.setLastConsumedMessageIndex(channelSid, index),
  )

export const setNoMessagesConsumed = (channelSid: string) =>
  report(`set no messages consumed on channel with sid ${channelSid}`, chat =>
    chat.setNoMessagesConsumed(channelSid),
  )

/** Reports that the driver has read the whole channel. */
export const setAllMessagesConsumed =
  (channelSid: string): AsyncAction =>
  async ({ dispatch }) => {
    const isReported = await dispatch(
      report(`set all messages consumed on channel with sid ${channelSid}`, chat =>
        chat.setAllMessagesConsumed(channelSid),
      ),
    )
    if (isReported) {
      await dispatch(updateChannel(channelSid, () => ({ receivedNewMessages: false })))
    }
  }

/** Returns false if the report failed. */
const report =
  (purpose: string, work: (chat: ChatService) => Promise<unknown>): AsyncAction<boolean> =>
  async ({ chat }) => {
    try {
      await work(chat)
      return true
    } catch (error) {
      logger.debug(`Failed to ${purpose}: ${describeError(error)}`)
      return false
    }
  }
