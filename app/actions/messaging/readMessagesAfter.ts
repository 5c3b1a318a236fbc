import type { ChatMessage } from 'app/models/messaging/Messaging'
import type { AsyncAction } from 'app/types'

/** Larger than the pages in which the driver looks back. */
const PAGE_SIZE = 100

/**
 * Goes through the messages of the channel between the two indexes, the oldest page first. `take` gets
 * each page, newest first, and the index up to which there are no others.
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
      // There may be none: those of the provider can be deleted.
      next = page.hasLater && convertedMessages[0] ? convertedMessages[0].index! + 1 : end
      await dispatch(take(convertedMessages, next - 1))
    }
  }
