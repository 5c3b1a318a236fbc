import type { StorageOperation } from 'app/core/database'
import { formatPattern } from 'app/core/time/pattern'
import { getPhoneZone } from 'app/core/time/zone'
import { TripWorkflowEventTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { getUnsentMessages } from 'app/services/localStorage/chatMessages'
import { getNewDocuments } from 'app/services/localStorage/documents'
import { getNewDVIRs } from 'app/services/localStorage/dvirs'
import type { State } from 'app/types'

/**
 * Lists what the driver has submitted or written but the backend doesn't have. Unlike changes to
 * the logs, it can be uploaded no matter what another phone does in the meantime.
 */
export const findLeftOnPhone =
  ({ carrier, tripWorkflow, user }: State): StorageOperation<readonly string[]> =>
  async tx => {
    const userId = user!.id!
    const zone = carrier?.timezone ?? getPhoneZone()
    const writeDay = (time: Temporal.Instant | null) =>
      formatPattern((time ?? Temporal.Now.instant()).toZonedDateTimeISO(zone), 'MMMM D')

    const inspections = (await tx.dispatch(getNewDVIRs(userId))).map(
      ({ inspectedAt, vehicle }) =>
        `Inspection of truck ${vehicle.powerUnitNumber ?? vehicle.vin} on ${writeDay(inspectedAt)}`,
    )
    const documents = (await tx.dispatch(getNewDocuments(userId))).map(
      ({ createdAt, title }) => `${title ?? 'Document'} of ${writeDay(createdAt)}`,
    )
    const { activeWorkflow, defaultWorkflow } = tripWorkflow
    const tasks = [...new Set([activeWorkflow, defaultWorkflow])].flatMap(workflow =>
      (workflow?.unsentEvents ?? [])
        .filter(({ type }) => type === TripWorkflowEventTypes.TASK_COMPLETED)
        .map(({ createdAt, taskId }) => {
          const title = workflow?.config.findTask(taskId!)?.title ?? 'Task'
          return `${title} of ${writeDay(createdAt)}`
        }),
    )
    const messages = (await tx.dispatch(getUnsentMessages(userId)))
      // The chat has already shown the others, which aren't sent automatically.
      .filter(({ sendStatus }) => sendStatus !== 'refused' && sendStatus !== 'stranded')
      // The app writes a notice about each completed form, even for drivers without a chat.
      .filter(({ attributes }) => !attributes?.workflow_event_hash)
      .map(({ text }) => `Message: ${text}`)
    return [...inspections, ...documents, ...tasks, ...messages]
  }
