import { describeError } from 'app/core/errors'
import { isFileName } from 'app/core/isFileName'
import { locateFile } from 'app/core/locateFile'
import { getLogger } from 'app/core/logging'
import { DocumentFileResponseValue } from 'app/models/forms/Document'
import { files } from 'app/platform/files'

const logger = getLogger('app.actions.document')

const prefix = 'docImg__'

/** Returns true if this is the name of a document's photo, and not of any other file. */
export const isDocumentImage = (name: string) => name.startsWith(prefix) && isFileName(name)

export const getAbsoluteDocumentImagePath = (name: string) => locateFile(files.library, name)

/**
 * Returns the names of all document photos on the phone, including those of documents that are
 * still being filled in.
 */
export async function listDocumentImages(): Promise<string[]> {
  try {
    const names = await files.list(files.library)
    return names.filter(isDocumentImage)
  } catch (error) {
    logger.debug(`failed to list the document images, error=${describeError(error)}`)
    return []
  }
}

/**
 * Returns the name in this list that belongs to the photo, or null if the phone doesn't have the
 * photo.
 */
export function findDocumentImage(names: readonly string[], photo: DocumentFileResponseValue) {
  const { fileId, path } = photo
  if (path && names.includes(path)) return path
  if (!fileId) return null
  return names.find(name => name.replace(/\.[^.]*$/, '') === prefix + fileId) ?? null
}

/** Returns the name of the phone's copy of a file in the backend, or null if there is none. */
export const findDocumentImageFileById = async (fileId: string | null) =>
  findDocumentImage(await listDocumentImages(), new DocumentFileResponseValue({ fileId }))

/** Copies a photo into the library, under the ID of its file. Returns the copy's name. */
export async function copyDocumentImageFromPath(fileId: string, path: string) {
  const name = nameImage(fileId, path)
  try {
    await files.copy(path, getAbsoluteDocumentImagePath(name))
  } catch (error) {
    logger.warn(`failed to copy document image from ${path}, error=${describeError(error)}`)
    // If the phone's storage is full, part of the photo may have been written.
    await deleteDocumentImage(name)
    throw error
  }
  logger.debug(`copied document image to ${name}`)
  return name
}

/**
 * Moves a temporary photo into the library, under the ID of its file. Moving it ensures that a
 * photo with this name is always complete.
 */
export async function moveDocumentImageFromPath(fileId: string, path: string) {
  const name = nameImage(fileId, path)
  await files.move(path, getAbsoluteDocumentImagePath(name))
  return name
}

/** Deletes a photo, if it exists. */
export async function deleteDocumentImage(name: string) {
  const path = getAbsoluteDocumentImagePath(name)
  await files.delete(path).catch(error => {
    logger.warn(
      `failed to delete document image=${name} at path=${path}, error=${describeError(error)}`,
    )
  })
}

const nameImage = (fileId: string, path: string) =>
  `${prefix}${fileId}${/\.\w+$/.exec(path)?.[0] ?? ''}`
