import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { locateFile } from 'app/core/locateFile'
import { getLogger } from 'app/core/logging'
import { files } from 'app/platform/files'
import type { AsyncAction } from 'app/types'
import { type UserValues, updateProfile } from './updateProfile'

const logger = getLogger('app.actions.profile')

export const getAbsoluteAvatarPath = (path: string) => locateFile(files.library, path)

/**
 * Copies the picture as the driver's avatar. Null removes the avatar. A new picture is uploaded,
 * but one from the backend isn't.
 */
export const copyAvatarFromPath =
  (path: string | null, { isNew = true } = {}): AsyncAction =>
  async ({ dispatch, getState }) => {
    const avatarPath = path && (await copyIntoLibrary(path))
    const { user } = getState()
    assert(user, 'there is no driver')
    const avatarId = isNew ? null : user.avatarId
    await dispatch(updateProfile({ avatarPath, avatarId }, { isDirty: isNew }))
    // Delete the old picture only now, so that the record never refers to a missing file.
    if (user.avatarPath) await deleteAvatar(user.avatarPath)
  }

/** Saves the driver's details, and the picture if it has changed. */
export const saveDriverInformation =
  (values: UserValues, avatarPath: string | null): AsyncAction =>
  async ({ dispatch, getState }) => {
    await dispatch(updateProfile(values))
    if (avatarPath !== getState().user?.avatarPath) await dispatch(copyAvatarFromPath(avatarPath))
  }

export async function deleteAvatar(path: string) {
  const absolutePath = getAbsoluteAvatarPath(path)
  await files.delete(absolutePath).catch(error => {
    logger.warn(
      `failed to delete avatar=${path} at path=${absolutePath}, error=${describeError(error)}`,
    )
  })
}

async function copyIntoLibrary(path: string) {
  const extension = /\.\w+$/.exec(path)?.[0] ?? ''
  const name = `${crypto.randomUUID()}${extension}`
  await files.copy(path, getAbsoluteAvatarPath(name))
  logger.debug(`saved new avatar to path=${name}`)
  return name
}
