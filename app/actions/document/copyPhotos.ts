import type { FormSubmission } from 'app/models/forms/ActiveForm'
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import { copyDocumentImageFromPath, deleteDocumentImage } from './images'

/**
 * Copies the photos of a form, because the system may delete them from where the camera has put
 * them. Returns the file name of each photo's copy.
 */
export async function copyPhotos(responses: FormSubmission['responses']) {
  const copies = new Map<PickedPhoto, string>()
  try {
    for (const { value } of Object.values(responses)) {
      if (!(value instanceof PickedPhoto)) continue
      copies.set(value, await copyDocumentImageFromPath(crypto.randomUUID(), value.path))
    }
    return copies
  } catch (cause) {
    await deletePhotos(copies.values())
    throw new Error(unstoredText, { cause })
  }
}

/** Deletes the original photos. Call this once the form is stored with the copies. */
export const deleteOriginals = (copies: ReadonlyMap<PickedPhoto, string>) =>
  deletePhotos(Array.from(copies.keys(), ({ path }) => path))

export async function deletePhotos(paths: Iterable<string>) {
  for (const path of paths) await deleteDocumentImage(path)
}

const unstoredText =
  'The photo cannot be stored. Please free some space on your phone, or take the photo again.'
