/*
 * Works out which authors of the given messages a channel still lacks, and builds them from its
 * members where possible or else asks the chat. It dispatches nothing itself, so the caller has to
 * add the returned authors to the store.
 */
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import {
  ChatChannelMember,
  type ChatMessage,
  ChatMessageAuthor,
} from 'app/models/messaging/Messaging'
import { Model } from 'app/models/RecordBase'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.actions.messaging')

const toAuthor = Model.createAdapter(ChatMessageAuthor, ChatChannelMember)

/**
 * Returns the authors of the messages that the channel doesn't have yet, as far as they can be
 * found.
 */
export const fetchNewAuthors =
  (
    { authors, channelMembers }: Pick<ChannelEntry, 'authors' | 'channelMembers'>,
    messages: readonly ChatMessage[],
  ): AsyncAction<readonly ChatMessageAuthor[]> =>
  async ({ chat }) => {
    // The set makes each identity be looked up once: messages by A, A and B, with A already among
    // the authors, leave only B.
    const identities = new Set(messages.map(message => message.authorIdentity!))
    for (const { identity } of authors) identities.delete(identity!)
    const found = await Promise.all(
      [...identities].map(async identity => {
        const member = channelMembers.find(other => other.identity === identity)
        if (member) return toAuthor(member)
        try {
          // The `await` brings a rejection to the catch below. Without it, one failed lookup would
          // reject the whole `Promise.all`.
          return await chat.convertMessageAuthor(identity)
        } catch (error) {
          logger.debug(`cannot get the author=${identity}, error=${describeError(error)}`)
          return null
        }
      }),
    )
    return found.filter(author => author !== null)
  }
