import { shareWork } from 'app/core/async/shareWork'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { ChatError } from 'app/models/ChatError'
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import {
  changeEntry,
  findEntry,
  hasMessage,
  mergeAuthors,
} from 'app/models/messaging/channelEntries'
import type { ChatMessage } from 'app/models/messaging/Messaging'
import type { ChatService } from 'app/services/chat/ChatService'
import type { AsyncAction, State } from 'app/types'
import { acknowledge } from './acknowledge'
import { announceAll } from './announceAll'
import { fetchNewAuthors } from './fetchNewAuthors'
import { strandMessages } from './queue'
import { readMessagesAfter } from './readMessagesAfter'
import {
  ADD_MISSED_MESSAGES,
  CHAT_CHANNEL_LOADED,
  EXPECT_CHAT_CHANNELS,
  REMOVE_CHAT_CHANNEL,
  UPDATE_CHAT_CHANNELS,
} from './types'

const logger = getLogger('app.actions.messaging')

const share = shareWork<string, void>()

type GetChanges = (entry: ChannelEntry) => Partial<ChannelEntry>

/**
 * The channels that are being loaded, each with the changes made in the meantime, because the
 * response may be older.
 */
const loads = new Set<{ chat: ChatService; channelSid: string; changes: GetChanges[] }>()

/**
 * Loads a channel that is missing or may have missed something. Resolves when the channel is
 * loaded, or can't be loaded now and will be retried later.
 */
export const expectChannel =
  (channelSid: string): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: EXPECT_CHAT_CHANNELS, channelSids: [channelSid] })
    await dispatch(loadExpected(channelSid))
  }

/** Tries again to load the channels that couldn't be loaded. */
export const loadExpectedChannels =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { chatChannels, expectedChannels, unsentMessages } = getState().messages
    const expected = expectedChannels.map(({ channelSid }) => channelSid)
    // The channel of an unsent message may have been removed while the driver was logged out.
    const unknown = unsentMessages
      .filter(({ sendStatus }) => sendStatus !== 'stranded')
      .map(({ chatChannelSid }) => chatChannelSid)
      .filter(sid => sid !== null && !findEntry(chatChannels, sid) && !expected.includes(sid))
    const channelSids = [...new Set(unknown)] as string[]
    if (channelSids.length > 0) dispatch({ type: EXPECT_CHAT_CHANNELS, channelSids })
    await Promise.all([...expected, ...channelSids].map(sid => dispatch(loadExpected(sid))))
  }

/**
 * Changes the channel's entry. If there is no entry, loads the channel, and then applies the
 * change.
 */
export const updateChannel =
  (channelSid: string, getChanges: GetChanges): AsyncAction =>
  async ({ chat, dispatch, getState }) => {
    const load = [...loads].find(each => each.chat === chat && each.channelSid === channelSid)
    load?.changes.push(getChanges)
    const entry = findEntry(getState().messages.chatChannels, channelSid)
    if (!entry) return load ? undefined : dispatch(expectChannel(channelSid))
    const changed = changeEntry(entry, getChanges(entry))
    if (changed !== entry) dispatch({ type: UPDATE_CHAT_CHANNELS, chatChannels: [changed] })
  }

/** Adds the authors of the messages, as far as they can be found. */
export const addAuthors =
  (channelSid: string, messages: readonly ChatMessage[]): AsyncAction =>
  async ({ dispatch, getState }) => {
    const entry = findEntry(getState().messages.chatChannels, channelSid)
    const added = entry ? await dispatch(fetchNewAuthors(entry, messages)) : []
    if (added.length === 0) return
    await dispatch(
      updateChannel(channelSid, ({ authors }) => ({ authors: mergeAuthors(authors, added) })),
    )
  }

/** Removes a channel that the driver is no longer in. */
export const removeChannel =
  (channelSid: string): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: REMOVE_CHAT_CHANNEL, channelSid })
    await dispatch(strandMessages(channelSid))
  }

const findExpected = ({ messages }: State, channelSid: string) =>
  messages.expectedChannels.find(expected => expected.channelSid === channelSid)

const loadExpected =
  (channelSid: string): AsyncAction =>
  async ({ chat, dispatch, getState }) => {
    if (!findExpected(getState(), channelSid)) return
    try {
      await share(chat, channelSid, () => dispatch(load(channelSid)))
      // The channel may have been expected again in the meantime. Callers that only need the
      // channel don't wait for that.
      void dispatch(loadExpected(channelSid))
    } catch (error) {
      logger.debug(`cannot load channel=${channelSid}, error=${describeError(error)}`)
    }
  }

const load =
  (channelSid: string): AsyncAction =>
  async ({ chat, dispatch, getState }) => {
    const expected = findExpected(getState(), channelSid)!
    const current = { chat, channelSid, changes: [] as GetChanges[] }
    loads.add(current)
    try {
      const loaded = chat.convertChannelData(await chat.getChannelData({ sid: channelSid }))
      const { channelMessages, completeUpTo } = loaded
      const held = findEntry(getState().messages.chatChannels, channelSid)
      if (held) {
        const end = channelMessages.at(-1)?.index ?? 0
        const add = (messages: readonly ChatMessage[], index: number) =>
          addMissed(channelSid, messages, index)
        // On a bad connection, this may take several tries. Each one continues where the previous
        // one was cut off.
        await dispatch(readMessagesAfter(channelSid, held.completeUpTo, end, add))
        await dispatch(addMissed(channelSid, channelMessages, completeUpTo))
      } else {
        await dispatch(acknowledge(channelMessages))
      }
      const entry = current.changes.reduce(
        (changed, getChanges) => changeEntry(changed, getChanges(changed)),
        loaded,
      )
      dispatch({ type: CHAT_CHANNEL_LOADED, entry, expected })
      void dispatch(addAuthors(channelSid, channelMessages))
    } catch (error) {
      // The driver has joined the channel again, so it is expected again, and this error is out of
      // date.
      if (findExpected(getState(), channelSid) !== expected) return
      if (ChatError.matchesCode(error, ChatError.ChannelNotFound)) {
        await dispatch(removeChannel(channelSid))
      }
      throw error
    } finally {
      loads.delete(current)
    }
  }

/** Adds the messages to the channel, and announces those that are new. */
const addMissed =
  (channelSid: string, chatMessages: readonly ChatMessage[], completeUpTo: number): AsyncAction =>
  async ({ dispatch, getState }) => {
    await dispatch(acknowledge(chatMessages))
    const held = findEntry(getState().messages.chatChannels, channelSid)
    const missed = chatMessages.filter(message => held && !hasMessage(held, message)).reverse()
    dispatch({ type: ADD_MISSED_MESSAGES, channelSid, chatMessages, completeUpTo })
    await dispatch(addAuthors(channelSid, missed))
    dispatch(announceAll(channelSid, missed))
  }
