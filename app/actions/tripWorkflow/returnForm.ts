import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { describeAnswers } from 'app/models/forms/describeAnswers'
import { type FormConfig, TripWorkflowForm } from 'app/models/forms/TripWorkflowForm'
import type { TripWorkflowConfig, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { ChatMessage } from 'app/models/messaging/Messaging'
import { Form } from 'app/models/tripWorkflow/tripWorkflowEventProperties'
import { findUserByRemoteId } from 'app/services/localStorage/accounts'
import { saveUnsentMessage } from 'app/services/localStorage/chatMessages'
import { ADD_MESSAGE } from '../messaging/types'
import { deleteFormPhoto } from './photoFiles'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'

const logger = getLogger('app.actions.tripWorkflow')

/**
 * Returns a form to the driver who has filled it in, because it can no longer be submitted. If
 * `image` is given, this returns only that photo of the form. Returns false if the phone doesn't
 * know the driver.
 */
export async function returnForm(
  updater: TripWorkflowUpdater,
  authorId: string,
  text: string,
  image?: string,
) {
  const { state, tx } = updater
  const isOwn = authorId === state.user?.remoteId
  const author = isOwn ? state.user : await tx.dispatch(findUserByRemoteId(authorId))
  if (!author) return false
  const message = new ChatMessage({
    userId: author.id,
    createdAt: Temporal.Now.instant(),
    authorIdentity: authorId,
    text,
    image,
    attributes: { message_id: crypto.randomUUID() },
    sendStatus: 'stranded',
  })
  const chatMessage = await tx.dispatch(saveUnsentMessage(message))
  // The co-driver, whose account this phone also knows, will see it after the next login.
  if (!isOwn) return true
  updater.addSuccessAction({
    type: ADD_MESSAGE,
    chatMessage,
    isOwnDevice: true,
    updateUnsentQueue: true,
  })
  return true
}

/** Returns a photo to the driver. It stays on the phone until the driver has dismissed it. */
export async function returnPhoto(
  updater: TripWorkflowUpdater,
  authorId: string,
  title: string,
  path: string,
) {
  const isReturned = await returnForm(updater, authorId, title, path)
  if (!isReturned) updater.addSuccessAction(() => deleteFormPhoto(path))
}

/** Returns the forms that were waiting to be sent with these events. */
export async function returnFormsOf(
  events: readonly TripWorkflowEvent[],
  updater: TripWorkflowUpdater,
) {
  for (const event of events) {
    const text = describeForm(event, updater.workflow!.config)
    if (text) await returnForm(updater, event.createdBy!, text)
  }
}

function describeForm({ properties, taskId }: TripWorkflowEvent, config: TripWorkflowConfig) {
  const task = config.findTask(taskId ?? '')
  // The driver's answers to these tasks are also in the logs and the inspections.
  if (task?.type === 'trip_config' || task?.type === 'dvir') return null
  const form = read(() => Form.fromProperties(properties ?? {}))
  if (!form || form.responses.length === 0) return null
  const description =
    task?.properties &&
    read(() => TripWorkflowForm.fromConfig(task.properties as object as FormConfig))
  return describeAnswers(task?.title ?? form.name, form.responses, description?.template ?? null)
}

/** Returns null for damaged data, which must not keep the next trip from starting. */
function read<T>(parse: () => T): T | null {
  try {
    return parse()
  } catch (error) {
    logger.error(`cannot read a form that comes back, error=${describeError(error)}`)
    return null
  }
}
