import { findEntry } from 'app/models/messaging/channelEntries'
import type { ChatMessage } from 'app/models/messaging/Messaging'
import type { FunctionAction } from 'app/types'
import { announceMessage } from './announce'

/** Announces new messages, except for the driver's own. */
export const announceAll =
  (channelSid: string, messages: readonly ChatMessage[]): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const { messages: slice, user } = getState()
    // The entry is gone if the driver has logged out in the meantime.
    const entry = findEntry(slice.chatChannels, channelSid)
    for (const message of entry ? messages : []) {
      const { authorIdentity, text } = message
      // A picture has no text.
      if (authorIdentity === user?.remoteId || !text) continue
      const author = entry?.authors.find(({ identity }) => identity === authorIdentity)
      void dispatch(announceMessage(author ?? null, message))
    }
  }
