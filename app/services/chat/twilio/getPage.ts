import type { Conversation } from '@twilio/conversations'
import { ChatError } from 'app/models/ChatError'
import type { MessagePage, MessageRange } from '../types'
import { toMessage } from './convert'
import { toChatError } from './toChatError'

export async function getPage(
  conversation: Conversation,
  { count, upTo, from }: MessageRange,
): Promise<MessagePage> {
  let page = await (upTo === undefined
    ? getNewest(conversation, count)
    : conversation.getMessages(count, upTo))
  const hasLater = page.hasNextPage
  let items = page.items
  if (from === undefined) {
    return { items: items.map(toMessage), hasEarlier: page.hasPrevPage, hasLater }
  }
  // Read backward, because the client's cache can have gaps when it is read forward.
  while (page.hasPrevPage && (page.items[0]?.index ?? from) > from) {
    page = await page.prevPage()
    items = [...page.items, ...items]
  }
  const inRange = items.filter(item => item.index >= from)
  return {
    items: inRange.slice(0, count).map(toMessage),
    hasEarlier: page.hasPrevPage || inRange.length < items.length,
    hasLater: hasLater || inRange.length > count,
  }
}

/**
 * Returns the newest messages. Without an index, the client reads them from its cache, which is
 * stale after a lost connection. For an index that it can't know, it asks the provider.
 */
async function getNewest(conversation: Conversation, count: number) {
  try {
    const page = await conversation.getMessages(count, HIGHEST_INDEX)
    if (page.items.length > 0) return page
  } catch (error) {
    if (toChatError(error).code === ChatError.ConnectionFailed) throw error
  }
  return conversation.getMessages(count)
}

const HIGHEST_INDEX = 2 ** 31 - 1
