import { findEntry, hasMessage } from 'app/models/messaging/channelEntries'
import type { TwilioMessage } from 'app/models/messaging/Messaging'
import type { AsyncAction } from 'app/types'
import { acknowledge } from './acknowledge'
import { announceAll } from './announceAll'
import { addAuthors, expectChannel } from './channels'
import { ADD_MESSAGE } from './types'

/** Puts a message that has just been written in its place, and announces it. */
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
    // It comes with the channel then, once that can be loaded.
    if (!entry) return

    // Messages can come twice, but one that came with its channel is new to the driver.
    const isKnown = wasLoaded && hasMessage(entry, chatMessage)
    // Nobody waits for the disk, or a later message would get ahead.
    void dispatch(acknowledge([chatMessage]))
    const { app, user } = getState()
    const isOwnDevice =
      authorIdentity === user?.remoteId && appInstallId === (app.appInstall?.installId ?? null)
    dispatch({ type: ADD_MESSAGE, chatMessage, isOwnDevice })
    // Others before it have got lost. They are asked for while this one is there to be read.
    if (index! > entry.completeUpTo + 1) void dispatch(expectChannel(channelSid))
    // It is read before anybody has told whose it is.
    await dispatch(addAuthors(channelSid, [chatMessage]))
    if (!isKnown) dispatch(announceAll(channelSid, [chatMessage]))
  }
