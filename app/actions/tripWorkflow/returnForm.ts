import { ChatMessage } from 'app/models/chat/Messaging'
import { describeAnswers } from 'app/models/forms/describeAnswers'
import type { TripWorkflowEvent } from 'app/models/ModelRegistry'
import { Form } from 'app/models/trips/tripWorkflowEventProperties'
import { findUserByRemoteId } from 'app/services/localStorage/accounts'
import { saveUnsentMessage } from 'app/services/localStorage/chatMessages'
import { ADD_MESSAGE } from '../messaging/types'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'

/** Gives a form back to the driver who has filled it in, because nobody takes it any more. */
export async function returnForm(
  updater: TripWorkflowUpdater,
  authorId: string,
  title: string | null,
  { responses }: Form,
) {
  const { state, tx } = updater
  const isOwn = authorId === state.user?.remoteId
  const author = isOwn ? state.user : await tx.dispatch(findUserByRemoteId(authorId))
  if (!author) return
  const message = new ChatMessage({
    userId: author.id,
    createdAt: Temporal.Now.instant(),
    authorIdentity: authorId,
    text: describeAnswers(title, responses),
    attributes: { message_id: crypto.randomUUID() },
    sendStatus: 'stranded',
  })
  const chatMessage = await tx.dispatch(saveUnsentMessage(message))
  // The co-driver, whose log-in this phone also knows, reads it after the next one.
  if (!isOwn) return
  updater.addSuccessAction({
    type: ADD_MESSAGE,
    chatMessage,
    isOwnDevice: true,
    updateUnsentQueue: true,
  })
}

/** The same for the forms that were to be sent with these events. */
export async function returnFormsOf(
  events: readonly TripWorkflowEvent[],
  updater: TripWorkflowUpdater,
) {
  for (const { createdBy, properties, taskId } of events) {
    const task = updater.workflow!.config.findTask(taskId ?? '')
    // What else the driver entered for a trip is in the log and in the inspections.
    if (task && task.type !== 'form') continue
    const form = Form.fromProperties(properties ?? {})
    if (form.responses.length === 0) continue
    await returnForm(updater, createdBy!, task?.title ?? form.name, form)
  }
}
