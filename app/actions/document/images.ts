import { describeError } from 'app/core/errors'
import { isFileName } from 'app/core/isFileName'
import { locateFile } from 'app/core/locateFile'
import { getLogger } from 'app/core/logging'
import { DocumentFileResponseValue } from 'app/models/forms/Document'
import { files } from 'app/platform/files'

const logger = getLogger('app.actions.document')

const prefix = 'docImg__'

/** Whether this is the name of a document's photo, and of no other file. */
export const isDocumentImage = (name: string) => name.startsWith(prefix) && isFileName(name)

export const getAbsoluteDocumentImagePath = (name: string) => locateFile(files.library, name)

/** The names of the photos on the phone, those of documents still being completed included. */
export async function listDocumentImages(): Promise<string[]> {
  try {
    const names = await files.list(files.library)
    return names.filter(isDocumentImage)
  } catch (error) {
    logger.debug(`failed to list the document images, error=${describeError(error)}`)
    return []
  }
}

/** Which of these names a photo has; null when the phone does not have it. */
export function findDocumentImage(names: readonly string[], photo: DocumentFileResponseValue) {
  const { fileId, path } = photo
  if (path && names.includes(path)) return path
  if (!fileId) return null
  return names.find(name => name.replace(/\.[^.]*$/, '') === prefix + fileId) ?? null
}

/** The name of the phone's copy of a file that the back-end has. */
export const findDocumentImageFileById = async (fileId: string | null) =>
  findDocumentImage(await listDocumentImages(), new DocumentFileResponseValue({ fileId }))

/** Takes a copy of a photo into the library, under the id of its file. Gives the copy's name. */
export async function copyDocumentImageFromPath(fileId: string, path: string) {
  const name = nameImage(fileId, path)
  try {
    await files.copy(path, getAbsoluteDocumentImagePath(name))
  } catch (error) {
    logger.warn(`failed to copy document image from ${path}, error=${describeError(error)}`)
    // A full phone has taken a part of it.
    await deleteDocumentImage(name)
    throw error
  }
  logger.debug(`copied document image to ${name}`)
  return name
}

/** The same with a temporary file, which goes. A photo with the name is always a whole one. */
export async function moveDocumentImageFromPath(fileId: string, path: string) {
  const name = nameImage(fileId, path)
  await files.move(path, getAbsoluteDocumentImagePath(name))
  return name
}

/** Nothing happens when there is none. */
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
