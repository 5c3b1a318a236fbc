import { findEntry, getNewestIndex, hasMessage } from 'app/models/chat/channelEntries'
import type { TwilioMessage } from 'app/models/chat/Messaging'
import type { AsyncAction } from 'app/types'
import { acknowledge } from './acknowledge'
import { announceAll } from './announceAll'
import { tryToLoadChannel } from './channels'
import { fetchNewAuthors } from './fetchNewAuthors'
import { ADD_MESSAGE } from './types'

/** Puts a message that has just been written in its place, and announces it. */
export const receiveMessage =
  (message: TwilioMessage): AsyncAction =>
  async ({ chat, dispatch, getState }) => {
    const chatMessage = chat.convertMessage(message)
    const { authorIdentity, appInstallId } = chatMessage
    const channelSid = message.channel.sid
    const getEntry = () => findEntry(getState().messages.chatChannels, channelSid)
    const wasLoaded = getEntry() !== undefined
    if (!wasLoaded) await dispatch(tryToLoadChannel(channelSid))
    const entry = getEntry()
    // It comes with the channel then, once that can be loaded.
    if (!entry) return

    await dispatch(acknowledge([chatMessage]))
    // Messages can come twice, but one that came with its channel is new to the driver.
    const isKnown = wasLoaded && hasMessage(getEntry() ?? entry, chatMessage)
    const { app, user } = getState()
    const isOwnDevice =
      authorIdentity === user?.remoteId && appInstallId === (app.appInstall?.installId ?? null)
    const added = { type: ADD_MESSAGE, chatMessage, isOwnDevice }
    // Others before it may have got lost. What they are is asked for while the newest one is known.
    const isNext = chatMessage.index! <= getNewestIndex(getEntry() ?? entry) + 1
    if (!isNext) void dispatch(tryToLoadChannel(channelSid))
    dispatch(added)
    // It is read before anybody has told whose it is.
    const [author] = await dispatch(fetchNewAuthors(entry, [chatMessage]))
    if (author) dispatch({ ...added, author })
    if (!isKnown) dispatch(announceAll(channelSid, [chatMessage]))
  }
