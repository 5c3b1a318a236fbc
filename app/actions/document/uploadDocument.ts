import { getDeviceRemoteId } from 'app/actions/device/registration'
import { lazySync } from 'app/actions/sync'
import { getRegisteredVehicle } from 'app/actions/vehicle'
import { shareWork } from 'app/core/async/shareWork'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { DocumentFileResponseValue } from 'app/models/forms/Document'
import { keepPhotos } from 'app/models/forms/formPhotos'
import { Device, Document } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { getAccessToken } from 'app/reducers/user'
import {
  deleteDocument,
  findDocumentByRemoteId,
  saveDocument,
} from 'app/services/localStorage/documents'
import { getModel } from 'app/services/localStorage/records'
import type { ActionContext, AsyncAction } from 'app/types'
import { getAbsoluteDocumentImagePath, isDocumentImage } from './images'

const logger = getLogger('app.actions.document')

const shareUpload = shareWork<number, void>()

/**
 * Uploads a stored document with its photos, unless the backend already has it. The document stays
 * on the phone.
 */
export const uploadDocument =
  (id: number): AsyncAction =>
  async context =>
    shareUpload(context.db, id, () => upload(id, context))

async function upload(id: number, context: ActionContext) {
  const { db } = context
  const document = await db.dispatch(getModel(Document, id))
  if (!document || document.remoteId) return
  const sent = await send(await nameTruck(document, context), context)
  await db.dispatch(async tx => {
    // In the meantime, a download may have stored the same document a second time.
    const double = await tx.dispatch(findDocumentByRemoteId(sent.userId!, sent.remoteId!))
    if (double && double.id !== id) await tx.dispatch(deleteDocument(double))
    await tx.dispatch(saveDocument(sent))
  })
}

/**
 * Adds the backend's IDs of the truck and its module. The backend may not have known them when the
 * document was filled in.
 */
async function nameTruck(document: Document, { db, dispatch }: ActionContext) {
  let { loggerId, loggerRemoteId, vehicleId, vehicleRemoteId } = document
  if (vehicleId && !vehicleRemoteId)
    vehicleRemoteId = (await dispatch(getRegisteredVehicle(vehicleId))).remoteId
  const module = loggerId && !loggerRemoteId && (await db.dispatch(getModel(Device, loggerId)))
  if (module) loggerRemoteId = await dispatch(getDeviceRemoteId(module))
  return document.clone({ loggerRemoteId, vehicleRemoteId })
}

/** Uploads the document, and returns it with the IDs that the backend has given it. */
async function send(document: Document, { backend, dispatch, getState }: ActionContext) {
  const { form, photos } = await prepare(document)
  try {
    const answer = await backend.createDocument(getAccessToken(getState()), form, photos)
    const { id: remoteId, version } = answer
    return withFileIds(document, answer).clone({ remoteId, version })
  } catch (error) {
    if (!BackendError.matchesCode(error, BackendError.NodeAlreadyExists)) throw error
    const [{ node }] = (error as BackendError).errors as [{ node: string }]
    logger.info(`document=${node} already exists`)
    // Leave out the version, so that the backend's copy replaces this one.
    dispatch(lazySync([SyncResources.DOWNLOAD_DOCUMENTS]))
    return document.clone({ remoteId: node })
  }
}

/** The fields of a response that can contain a photo, by their names in the backend. */
const places = { value: 'value', default_value: 'defaultValue' } as const

/** Splits a document into its form and its photos, which are uploaded separately. */
async function prepare(document: Document) {
  const photos: Record<string, string> = {}
  const responses = [...document.responses]
  for (const [index, { type }] of responses.entries()) {
    for (const [place, name] of type === 'file' ? Object.entries(places) : []) {
      const path = (responses[index][name] as DocumentFileResponseValue | null)?.path
      if (!path) continue
      const absolutePath = getAbsoluteDocumentImagePath(path)
      if (isDocumentImage(path) && (await files.exists(absolutePath)))
        photos[`${index}.${place}`] = absolutePath
      else {
        // Upload the document without this photo, because the carrier still needs the rest.
        logger.error(`the photo=${path} of document=${document.id} is gone`)
        responses[index] = responses[index].clone({ [name]: null })
      }
    }
  }
  return { form: document.clone({ responses }).toBackendCreate(), photos }
}

function withFileIds(document: Document, { responses }: { responses: unknown[] | null }) {
  // The backend may not repeat the answers.
  if (!responses?.length) return document
  try {
    const answered = keepPhotos(Document.fromBackend({ responses }), document)
    return document.clone({ responses: answered.responses })
  } catch (error) {
    // The photos can be shown without these IDs, too.
    logger.error(`document=${document.id} got unusable answers, error=${describeError(error)}`)
    return document
  }
}
