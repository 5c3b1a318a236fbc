import { findEntry, hasMessage } from 'app/models/messaging/channelEntries'
import type { TwilioMessage } from 'app/models/messaging/Messaging'
import type { AsyncAction } from 'app/types'
import { acknowledge } from './acknowledge'
import { announceAll } from './announceAll'
import { addAuthors, expectChannel } from './channels'
import { ADD_MESSAGE } from './types'

/** Adds a message that has just been written to its channel, and announces it. */
export const receiveMessage =
  (message: TwilioMessage): AsyncAction =>
  async ({ chat, dispatch, getState }) => {
    const chatMessage = chat.convertMessage(message)
    const { authorIdentity, appInstallId, index } = chatMessage
    const channelSid = message.channel.sid
    const getEntry = () => findEntry(getState().messages.chatChannels, channelSid)
    const wasLoaded = getEntry() !== undefined
    if (!wasLoaded) await dispatch(expectChannel(channelSid))
    const entry = getEntry()
    // The message will be loaded with its channel, once that works.
    if (!entry) return

    // Messages can arrive twice. A message that was loaded with its channel is still new to the
    // driver.
    const isKnown = wasLoaded && hasMessage(entry, chatMessage)
    // Don't wait for the storage, or a later message would get ahead of this one.
    void dispatch(acknowledge([chatMessage]))
    const { app, user } = getState()
    const isOwnDevice =
      authorIdentity === user?.remoteId && appInstallId === (app.appInstall?.installId ?? null)
    dispatch({ type: ADD_MESSAGE, chatMessage, isOwnDevice })
    // Earlier messages are missing. They are loaded while the driver can already read this one.
    if (index! > entry.completeUpTo + 1) void dispatch(expectChannel(channelSid))
    // The driver can read the message before its author is known.
    await dispatch(addAuthors(channelSid, [chatMessage]))
    if (!isKnown) dispatch(announceAll(channelSid, [chatMessage]))
  }
