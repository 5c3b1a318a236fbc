import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { files } from 'app/platform/files'

const logger = getLogger('app.actions.document')

/** Documents keep the name alone: an update of the application may move its folders. */
export const getAbsoluteDocumentImagePath = (name: string) =>
  /^(\/|\w+:)/.test(name) ? name : `${files.library}/${name}`

/** Takes a copy of a photo into the library, under the id of its file. Gives the copy's name. */
export async function copyDocumentImageFromPath(fileId: string, path: string) {
  const extension = /\.\w+$/.exec(path)?.[0] ?? ''
  const name = `docImg__${fileId}${extension}`
  await files.copy(path, getAbsoluteDocumentImagePath(name))
  logger.debug(`copied document image to ${name}`)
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
