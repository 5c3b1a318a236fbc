/*
 * Extends a channel's history backwards by one page under a busy flag. The entry in the store
 * supplies the starting index and the known people. New authors are looked up and the messages
 * acknowledged before a single action adds the page, its authors and whether more history remains.
 */
import { withBusyFlag } from 'app/actions/busy'
import { getLogger } from 'app/core/logging'
import { findEntry } from 'app/models/messaging/channelEntries'
import type { AsyncAction } from 'app/types'
import { acknowledge } from './acknowledge'
import { fetchNewAuthors } from './fetchNewAuthors'
import { ADD_EARLIER_MESSAGES } from './types'

const logger = getLogger('app.actions.messaging')

/** Loads the page of messages before the channel's oldest one in the store. */
export const loadEarlierMessages = (channelSid: string): AsyncAction =>
  withBusyFlag('LOADING EARLIER MESSAGES', async ({ chat, dispatch, getState }) => {
    const entry = findEntry(getState().messages.chatChannels, channelSid)
    if (!entry) {
      logger.error(
        `Could not find channel with sid ${channelSid} in store to load earlier messages.`,
      )
      return
    }
    // The list runs from newest to oldest: with the indexes 42, 41 and 40, this is 40. A channel
    // without messages gives null.
    const oldest = entry.channelMessages.at(-1)?.index ?? null
    const page = await chat.getEarlierMessagePage(channelSid, oldest)
    const { convertedMessages, hasEarlierMessages } = chat.convertMessagePage(page)
    const additionalAuthors = await dispatch(fetchNewAuthors(entry, convertedMessages))
    await dispatch(acknowledge(convertedMessages))
    dispatch({
      type: ADD_EARLIER_MESSAGES,
      channelSid,
      chatMessages: convertedMessages,
      hasEarlierMessages,
      additionalAuthors,
    })
  })
