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

/** The channels that are being loaded, each with what happens in it meanwhile: answers may be older. */
const loads = new Set<{ chat: ChatService; channelSid: string; changes: GetChanges[] }>()

/**
 * Something in the channel is missing or may have been missed. Ends when the channel is there or can't
 * come now; then it is tried again later.
 */
export const expectChannel =
  (channelSid: string): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: EXPECT_CHAT_CHANNELS, channelSids: [channelSid] })
    await dispatch(loadExpected(channelSid))
  }

/** Tries again to load what could not be loaded. */
export const loadExpectedChannels =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { chatChannels, expectedChannels, unsentMessages } = getState().messages
    const expected = expectedChannels.map(({ channelSid }) => channelSid)
    // The channel of such a message may have gone while the driver was logged out.
    const unknown = unsentMessages
      .filter(({ sendStatus }) => sendStatus !== 'stranded')
      .map(({ chatChannelSid }) => chatChannelSid)
      .filter(sid => sid !== null && !findEntry(chatChannels, sid) && !expected.includes(sid))
    const channelSids = [...new Set(unknown)] as string[]
    if (channelSids.length > 0) dispatch({ type: EXPECT_CHAT_CHANNELS, channelSids })
    await Promise.all([...expected, ...channelSids].map(sid => dispatch(loadExpected(sid))))
  }

/** Changes the channel's entry; one that isn't there is loaded instead, and has the change then. */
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

/** Adds who wrote the messages, as far as it can be found out. */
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

/** The driver is no longer in it. */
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
      // It may have been expected anew meanwhile; whoever only needs the channel goes on.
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
        // On a bad line it may take several tries: each goes on where the last one was cut off.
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
      // Expected anew, as the driver has joined it again: what was heard is out of date.
      if (findExpected(getState(), channelSid) !== expected) return
      if (ChatError.matchesCode(error, ChatError.ChannelNotFound)) {
        await dispatch(removeChannel(channelSid))
      }
      throw error
    } finally {
      loads.delete(current)
    }
  }

/** Puts the messages in their places and announces those that are new. */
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
