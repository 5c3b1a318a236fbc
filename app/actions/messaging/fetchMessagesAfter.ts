import type { ChatMessage } from 'app/models/chat/Messaging'
import type { AsyncAction } from 'app/types'

/** Larger than the pages in which the driver looks back. */
const PAGE_SIZE = 100

/** The messages of the channel between the two indexes, newest first. */
export const fetchMessagesAfter =
  (channelSid: string, index: number, end = Infinity): AsyncAction<readonly ChatMessage[]> =>
  async ({ chat }) => {
    const messages: ChatMessage[] = []
    for (let next = index + 1; next < end; ) {
      const page = await chat.getMessages(channelSid, { count: PAGE_SIZE, from: next })
      const { convertedMessages } = chat.convertMessagePage(page)
      messages.unshift(...convertedMessages)
      // There may be none: those of the provider can be deleted.
      next = page.hasLater && convertedMessages[0] ? convertedMessages[0].index! + 1 : end
    }
    return messages
  }
