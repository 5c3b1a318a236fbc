import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { ChatMessage } from 'app/models/messaging/Messaging'
import { findModels } from './queries'
import { deleteModel, saveModel } from './records'

/** Returns the driver's messages from this phone that may not have arrived, oldest first. */
export function getUnsentMessages(userId: number) {
  return findModels(ChatMessage).filter('userId = @userId', [userId]).orderBy('id ASC')
}

export function saveUnsentMessage(message: ChatMessage) {
  assert(message.userId !== null, 'chatMessage.userId is required')
  return saveModel(message)
}

/** Moves a message behind all others. */
export function requeueMessage(message: ChatMessage): StorageOperation<ChatMessage> {
  return async tx => {
    await tx.dispatch(deleteModel(message))
    return tx.dispatch(saveUnsentMessage(message.clone({ id: null })))
  }
}
