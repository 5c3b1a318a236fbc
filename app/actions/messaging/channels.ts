import { shareWork } from 'app/core/async/shareWork'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { ChatError } from 'app/models/ChatError'
import type { ChannelEntry } from 'app/models/chat/ChannelEntry'
import { changeEntry, findEntry, getSid, hasMessage } from 'app/models/chat/channelEntries'
import { mergeMessages } from 'app/models/chat/mergeMessages'
import type { AsyncAction, State } from 'app/types'
import { acknowledge } from './acknowledge'
import { announceAll } from './announceAll'
import { fetchMessagesAfter } from './fetchMessagesAfter'
import { fetchNewAuthors } from './fetchNewAuthors'
import { strandMessages } from './queue'
import {
  CHAT_CHANNEL_LOADED,
  EXPECT_CHAT_CHANNELS,
  REMOVE_CHAT_CHANNEL,
  UPDATE_CHAT_CHANNELS,
} from './types'

const logger = getLogger('app.actions.messaging')

const share = shareWork<string, void>()

/**
 * Brings a channel into the store, or up to date there, and announces what came meanwhile. Fails when
 * that can't be done now; the channel stays expected then.
 */
export const loadChannel =
  (channelSid: string): AsyncAction =>
  async ({ chat, dispatch }) => {
    let isOwn = false
    const work = share(chat, channelSid, () => {
      isOwn = true
      return dispatch(load(channelSid))
    })
    if (isOwn) return work
    // What made the caller ask may be missing in what was asked for before.
    await work.catch(() => {})
    return share(chat, channelSid, () => dispatch(load(channelSid)))
  }

/** Tries again to load what could not be loaded. */
export const loadExpectedChannels =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { chatChannels, expectedChannels, unsentMessages } = getState().messages
    const sids = new Set(expectedChannels.map(({ channelSid }) => channelSid))
    // The channel of such a message may have gone while the driver was logged out.
    for (const { chatChannelSid: sid } of unsentMessages) {
      if (sid && !findEntry(chatChannels, sid)) sids.add(sid)
    }
    await Promise.all([...sids].map(sid => dispatch(tryToLoadChannel(sid))))
  }

export const tryToLoadChannel =
  (channelSid: string): AsyncAction =>
  async ({ dispatch }) => {
    try {
      await dispatch(loadChannel(channelSid))
    } catch (error) {
      logger.debug(`cannot load channel=${channelSid}, error=${describeError(error)}`)
    }
  }

/** Changes the channel's entry; one that isn't there is loaded instead, and has the change then. */
export const updateChannel =
  (channelSid: string, getChanges: (entry: ChannelEntry) => Partial<ChannelEntry>): AsyncAction =>
  async ({ dispatch, getState }) => {
    const entry = findEntry(getState().messages.chatChannels, channelSid)
    if (!entry) return dispatch(tryToLoadChannel(channelSid))
    const changed = changeEntry(entry, getChanges(entry))
    if (changed !== entry) dispatch({ type: UPDATE_CHAT_CHANNELS, chatChannels: [changed] })
  }

/** The driver is no longer in it. */
export const removeChannel =
  (channelSid: string): AsyncAction =>
  async ({ dispatch }) => {
    dispatch({ type: REMOVE_CHAT_CHANNEL, channelSid })
    await dispatch(strandMessages(channelSid))
  }

const load =
  (channelSid: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    const getHeld = () => findEntry(getState().messages.chatChannels, channelSid)
    dispatch({ type: EXPECT_CHAT_CHANNELS, channelSids: [channelSid] })
    try {
      let held: ChannelEntry | undefined
      let entry: ChannelEntry
      do {
        held = getHeld()
        entry = await dispatch(fetchChannel(channelSid))
        await dispatch(acknowledge(entry.channelMessages))
      } while (isOutdated(held, getHeld()))
      const missed = findMissed(getState(), entry)
      dispatch({ type: CHAT_CHANNEL_LOADED, entry })
      dispatch(announceAll(channelSid, missed))
    } catch (error) {
      if (ChatError.matchesCode(error, ChatError.ChannelNotFound)) {
        await dispatch(removeChannel(channelSid))
      }
      throw error
    }
  }

/** The newest messages, and all others since those that the store holds. */
const fetchChannel =
  (channelSid: string): AsyncAction<ChannelEntry> =>
  async ({ chat, dispatch, getState }) => {
    const entry = chat.convertChannelData(await chat.getChannelData({ sid: channelSid }))
    const last = findExpected(getState(), channelSid)?.index ?? Infinity
    const oldest = entry.channelMessages.at(-1)?.index ?? 0
    const missed = await dispatch(fetchMessagesAfter(channelSid, last, oldest))
    const channelMessages = mergeMessages(entry.channelMessages, missed)
    const authors = await dispatch(fetchNewAuthors(entry, channelMessages))
    return { ...entry, channelMessages, authors }
  }

/** While it was fetched, something happened that it may lack. */
const isOutdated = (before: ChannelEntry | undefined, now: ChannelEntry | undefined) =>
  before !== undefined &&
  now !== undefined &&
  (before.chatChannel !== now.chatChannel ||
    before.channelMembers !== now.channelMembers ||
    before.lastConsumedMessageIndex !== now.lastConsumedMessageIndex)

/** Oldest first. */
function findMissed(state: State, entry: ChannelEntry) {
  const sid = getSid(entry)
  const last = findExpected(state, sid)?.index ?? Infinity
  const held = findEntry(state.messages.chatChannels, sid)
  return entry.channelMessages
    .filter(message => message.index! > last && !(held && hasMessage(held, message)))
    .reverse()
}

const findExpected = ({ messages }: State, channelSid: string) =>
  messages.expectedChannels.find(expected => expected.channelSid === channelSid)
