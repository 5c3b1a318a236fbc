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
 * Puts a message of the driver in the queue; a task sends it. Without a channel it is for the
 * driver's first one, and waits while there is none.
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

/** Puts a message that was refused in the queue again, behind all others. */
export const sendAgain = (message: ChatMessage): AsyncAction =>
  enqueue(
    requeueMessage(
      message.clone({ createdAt: Temporal.Now.instant(), sendStatus: 'unsent', triedAfter: null }),
    ),
  )

/** The driver has read what became of it. */
export const discardMessage =
  (message: ChatMessage): AsyncAction =>
  async ({ dispatch, getState }) => {
    await dispatch(deleteUnsent(message))
    const { unsentMessages } = getState().messages
    const others = unsentMessages.filter(other => !isSameMessage(other, message))
    dispatch({ type: SET_UNSENT_MESSAGES, unsentMessages: others })
  }

/** Brings back what the driver had written before the application or the log-in ended. */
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
      // The log book has to open all the same.
      logger.error(`cannot load the unsent messages, error=${describeError(error)}`)
    }
  }

function restore(message: ChatMessage) {
  const { attributes, chatChannelSid, sendStatus, triedAfter } = message
  return message.clone({
    index: null,
    chatChannelSid: chatChannelSid || null,
    // A message without an id would never be known to have arrived.
    attributes: { ...attributes, message_id: attributes?.message_id ?? crypto.randomUUID() },
    // Whether one that was being sent has arrived shows when it is tried again.
    sendStatus: sendStatus === 'sending' ? 'failed' : sendStatus,
    triedAfter: chatChannelSid ? triedAfter : null,
  })
}

/** Their channel is gone. */
export const strandMessages =
  (channelSid: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    for (const message of getState().messages.unsentMessages) {
      if (message.chatChannelSid !== channelSid) continue
      await dispatch(changeUnsent(message, { sendStatus: 'stranded' }))
    }
  }

type Changes = Partial<Pick<ChatMessage, 'chatChannelSid' | 'sendStatus' | 'triedAfter'>>

/** Fails on a full phone. */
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
      // On a full phone the messages are sent all the same.
      logger.warn(`cannot store what became of a message, error=${describeError(error)}`)
      const chatMessage = message.clone(changes)
      dispatch({ type: UPDATE_MESSAGE, chatMessage })
      return chatMessage
    }
  }

/** Never fails. What stays stored is judged anew after the next start, so the photo goes first. */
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
        // The next driver has a queue of their own.
        if (chatMessage.userId !== getState().user?.id) return
        const added = { type: ADD_MESSAGE, chatMessage, author }
        dispatch({ ...added, isOwnDevice: true, updateUnsentQueue: true })
      },
    })
  }
