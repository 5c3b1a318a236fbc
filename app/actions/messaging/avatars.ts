/*
 * Keeps a picture file for each chat user's avatar and records in the state which file belongs to
 * whom. An update fetches the new picture or reuses one on the phone, publishes the result, and
 * then deletes the old file if no user has it any more. The state holds names without the common
 * prefix, which is added only to locate a file.
 */
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { isFileName } from 'app/core/isFileName'
import { locateFile } from 'app/core/locateFile'
import { getLogger } from 'app/core/logging'
import { files } from 'app/platform/files'
import { getAccessToken } from 'app/reducers/user'
import type { AsyncAction } from 'app/types'
import { BEGIN_DOWNLOADING_USER_AVATAR, END_DOWNLOADING_USER_AVATAR } from './types'

const logger = getLogger('app.actions.messaging')

const prefix = 'chat_avatar_'

export const getAbsoluteChatAvatarPath = (name: string) => locateFile(files.temporary, name, prefix)

/** Downloads the avatar of someone in the chats, if it has changed. */
export const updateChatUserAvatar =
  (identity: string, avatarId: string | null | undefined): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { downloadingUserAvatars, userAvatarPaths } = getState().messages
    // The driver's own avatar is the profile picture.
    if (identity === getState().user?.remoteId) return
    // The ID must match as well, so a different avatar for the same person can be requested while
    // an older download is running.
    const isUnderWay = downloadingUserAvatars.some(
      download => download.identity === identity && download.avatarId === avatarId,
    )
    const previous = userAvatarPaths.find(avatar => avatar.identity === identity)
    if ((avatarId && isUnderWay) || (previous && previous.avatarId === avatarId)) return

    if (avatarId) dispatch({ type: BEGIN_DOWNLOADING_USER_AVATAR, identity, avatarId })
    const picture = avatarId ? await dispatch(fetchAvatar(avatarId)) : nothing
    // Read again, because the state may have changed during the download.
    const { messages } = getState()
    // Several downloads for one person can overlap, and the last entry is the latest request.
    const newest = messages.downloadingUserAvatars.findLast(user => user.identity === identity)
    // Otherwise, another picture was chosen in the meantime, or another driver has logged in.
    if (!avatarId || newest?.avatarId === avatarId) {
      const end = { type: END_DOWNLOADING_USER_AVATAR, identity, avatarId: avatarId ?? null }
      dispatch({ ...end, ...picture })
    }
    // Must come after the dispatch above. Before it, this person's own entry would still count as
    // a use of the old file.
    if (previous) await dispatch(deleteUnlessUsed(previous.avatarPath))
  }

async function deleteChatUserAvatar(name: string) {
  const path = getAbsoluteChatAvatarPath(name)
  // A file that can't be deleted is only logged, so the update still completes.
  await files.delete(path).catch(error => {
    logger.warn(
      `failed to delete chat avatar=${name} at path=${path}, error=${describeError(error)}`,
    )
  })
}

const nothing = { avatarPath: null, success: true }

/** Returns the avatar's file. Downloads it unless the phone still has it from an earlier run. */
const fetchAvatar =
  (avatarId: string): AsyncAction<{ avatarPath: string | null; success: boolean }> =>
  async ({ backend, getState }) => {
    try {
      // The ID becomes part of a file name. One like "../../stolen" ends here, before anything is
      // downloaded, and counts as a failed download.
      assert(isFileName(avatarId), 'the avatar id cannot name a file')
      const existing = await findAvatar(avatarId)
      if (existing) return { avatarPath: existing, success: true }
      const { path } = await backend.getDriverAvatar(getAccessToken(getState()), avatarId)
      // Keeps the extension of the downloaded file: ID "urn:p.1" and a path ending in ".png" give
      // "urn:p.1.png".
      const name = `${avatarId}${path.slice(path.lastIndexOf('.'))}`
      await files.move(path, getAbsoluteChatAvatarPath(name))
      return { avatarPath: name, success: true }
    } catch (error) {
      logger.debug(`Error downloading avatar from backend: ${describeError(error)}`)
      return { avatarPath: null, success: false }
    }
  }

async function findAvatar(avatarId: string) {
  const names = await files.list(files.temporary)
  // Removes only the last extension, since an ID may contain dots itself:
  // "chat_avatar_urn:p.1.png" becomes "chat_avatar_urn:p.1", which matches the ID "urn:p.1".
  const found = names.find(name => name.replace(/\.[^.]*$/, '') === `${prefix}${avatarId}`)
  return found?.slice(prefix.length)
}

/** Deletes an avatar, unless another user has the same one. */
const deleteUnlessUsed =
  (name: string): AsyncAction =>
  async ({ getState }) => {
    const isUsed = getState().messages.userAvatarPaths.some(user => user.avatarPath === name)
    if (!isUsed) await deleteChatUserAvatar(name)
  }
