import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import {
  ChatMessage,
  type ChatMessageAttributes,
  ChatMessageAuthor,
} from 'app/models/messaging/Messaging'
import { isSameMessage } from 'app/models/messaging/mergeMessages'
import {
  getUnsentMessages,
  requeueMessage,
  saveUnsentMessage,
} from 'app/services/localStorage/chatMessages'
import { deleteModel } from 'app/services/localStorage/records'
import type { AsyncAction } from 'app/types'
import { deleteFormPhoto } from '../tripWorkflow/photoFiles'
import { ADD_MESSAGE, SET_UNSENT_MESSAGES, UPDATE_MESSAGE } from './types'

const logger = getLogger('app.actions.messaging')

interface NewMessage {
  text: string
  attributes?: ChatMessageAttributes | null
  createdAt?: Temporal.Instant | null
}

/**
 * Puts a message from the driver in the queue, which a task sends. Without a channel, the message
 * is for the driver's first channel, and waits until there is one.
 */
export const sendMessage =
  (channelSid: string | null, { text, attributes, createdAt }: NewMessage): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { app, messages, user } = getState()
    assert(user, 'Cannot send a message without a user.')
    const { id: userId, remoteId, firstName, lastName } = user
    const appInstallId = app.appInstall?.installId ?? null
    const message = new ChatMessage({
      userId,
      createdAt: createdAt ?? Temporal.Now.instant(),
      chatChannelSid: channelSid ?? messages.channelOrder[0],
      authorIdentity: remoteId,
      appInstallId,
      text,
      attributes: {
        ...attributes,
        app_install_id: appInstallId,
        message_id: crypto.randomUUID(),
      },
      preformatted: false,
      sendStatus: 'unsent',
    })
    const author = new ChatMessageAuthor({
      identity: remoteId,
      role: 'driver',
      firstName,
      lastName,
    })
    await dispatch(enqueue(saveUnsentMessage(message), author))
  }

/** Puts a refused message back in the queue, behind all others. */
export const sendAgain = (message: ChatMessage): AsyncAction =>
  enqueue(
    requeueMessage(
      message.clone({ createdAt: Temporal.Now.instant(), sendStatus: 'unsent', triedAfter: null }),
    ),
  )

/** Deletes a message after the driver has read what became of it. */
export const discardMessage =
  (message: ChatMessage): AsyncAction =>
  async ({ dispatch, getState }) => {
    await dispatch(deleteUnsent(message))
    const { unsentMessages } = getState().messages
    const others = unsentMessages.filter(other => !isSameMessage(other, message))
    dispatch({ type: SET_UNSENT_MESSAGES, unsentMessages: others })
  }

/** Loads the messages that were still unsent when the app or the login ended. */
export const loadUnsentMessages =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { user } = getState()
    if (!user) return
    try {
      await db.dispatch(getUnsentMessages(user.id!), {
        onSuccess: async messages => {
          dispatch({ type: SET_UNSENT_MESSAGES, unsentMessages: messages.map(restore) })
        },
      })
    } catch (error) {
      // The driver's logs must open anyway.
      logger.error(`cannot load the unsent messages, error=${describeError(error)}`)
    }
  }

function restore(message: ChatMessage) {
  const { attributes, chatChannelSid, sendStatus, triedAfter } = message
  return message.clone({
    index: null,
    chatChannelSid: chatChannelSid || null,
    // Without an ID, the app could never find out that the message has arrived.
    attributes: { ...attributes, message_id: attributes?.message_id ?? crypto.randomUUID() },
    // If the message was being sent, the next try will show whether it has arrived.
    sendStatus: sendStatus === 'sending' ? 'failed' : sendStatus,
    triedAfter: chatChannelSid ? triedAfter : null,
  })
}

/** Marks the unsent messages of a channel that is gone. */
export const strandMessages =
  (channelSid: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    for (const message of getState().messages.unsentMessages) {
      if (message.chatChannelSid !== channelSid) continue
      await dispatch(changeUnsent(message, { sendStatus: 'stranded' }))
    }
  }

type Changes = Partial<Pick<ChatMessage, 'chatChannelSid' | 'sendStatus' | 'triedAfter'>>

/** Stores a change to an unsent message. Throws if the phone's storage is full. */
export const storeChange =
  (message: ChatMessage, changes: Changes): AsyncAction<ChatMessage> =>
  async ({ db, dispatch }) => {
    const changed = message.clone(changes)
    if (changed === message) return message
    return db.dispatch(saveUnsentMessage(changed), {
      onSuccess: async chatMessage => void dispatch({ type: UPDATE_MESSAGE, chatMessage }),
    })
  }

export const changeUnsent =
  (message: ChatMessage, changes: Changes): AsyncAction<ChatMessage> =>
  async ({ dispatch }) => {
    try {
      return await dispatch(storeChange(message, changes))
    } catch (error) {
      // If the phone's storage is full, the messages are sent anyway.
      logger.warn(`cannot store what became of a message, error=${describeError(error)}`)
      const chatMessage = message.clone(changes)
      dispatch({ type: UPDATE_MESSAGE, chatMessage })
      return chatMessage
    }
  }

/**
 * Deletes an unsent message. Never throws. A message that stays stored is checked again after the
 * next start, so its photo is deleted first.
 */
export const deleteUnsent =
  (message: ChatMessage): AsyncAction =>
  async ({ db }) => {
    if (message.image) await deleteFormPhoto(message.image)
    try {
      await db.dispatch(deleteModel(message))
    } catch (error) {
      logger.warn(`a message stays stored, error=${describeError(error)}`)
    }
  }

const enqueue =
  (save: StorageOperation<ChatMessage>, author?: ChatMessageAuthor): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    await db.dispatch(save, {
      onSuccess: async chatMessage => {
        // The next driver has a separate queue.
        if (chatMessage.userId !== getState().user?.id) return
        const added = { type: ADD_MESSAGE, chatMessage, author }
        dispatch({ ...added, isOwnDevice: true, updateUnsentQueue: true })
      },
    })
  }
