import type { ChatMessage } from 'app/models/messaging/Messaging'
import type { AsyncAction } from 'app/types'

/** Larger than the pages that are loaded when the driver scrolls back. */
const PAGE_SIZE = 100

/**
 * Reads the messages of the channel between the two indexes, starting with the oldest page. `take`
 * gets each page, newest message first, and the index up to which nothing is missing.
 */
export const readMessagesAfter =
  (
    channelSid: string,
    index: number,
    end: number,
    take: (messages: readonly ChatMessage[], completeUpTo: number) => AsyncAction,
  ): AsyncAction =>
  async ({ chat, dispatch }) => {
    for (let next = index + 1; next < end; ) {
      const page = await chat.getMessages(channelSid, { count: PAGE_SIZE, from: next })
      const { convertedMessages } = chat.convertMessagePage(page)
      // The page may be empty, because messages can be deleted at the provider.
      next = page.hasLater && convertedMessages[0] ? convertedMessages[0].index! + 1 : end
      await dispatch(take(convertedMessages, next - 1))
    }
  }
