/*
 * Keeps each user's signature in a file of its own, named after `remoteId`. Saving, loading and
 * deleting get the path from the same function, so they meet at the same file. All three reject
 * without a user id, but they treat file errors differently: a failed save reaches the caller,
 * while a failed load or delete is only logged.
 */
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { isFileName } from 'app/core/isFileName'
import { isPng } from 'app/core/isPng'
import { getLogger } from 'app/core/logging'
import type { User } from 'app/models/ModelRegistry'
import { files } from 'app/platform/files'

const logger = getLogger('app.services.signatureUtils')

type Signer = Pick<User, 'remoteId'>

/**
 * The id becomes part of a path, so one that can't be a file name throws before any file is
 * touched.
 */
export function getSignaturePath({ remoteId }: Signer) {
  assert(remoteId && isFileName(remoteId), 'the driver id cannot name a file')
  return `${files.library}/${remoteId}.signature`
}

export async function saveUserSignatureData(user: Signer | null, data: string | null) {
  assert(user?.remoteId, 'Must have valid user to save signature data to local storage')
  assert(data, 'Must have valid signature data to save it to local storage')
  await files.write(getSignaturePath(user), data)
}

/**
 * Returns null if there is no saved signature, or if the file is damaged. A damaged signature must
 * not be used to sign a log.
 */
export async function loadUserSignatureData(user: Signer | null) {
  assert(user?.remoteId, 'Must have valid user to load signature data from local storage')
  // The path is built inside the `try`, so an unusable id also gives null here, whereas saving and
  // deleting reject.
  try {
    const path = getSignaturePath(user)
    if (!(await files.exists(path))) return null
    const data = await files.readText(path)
    if (isPng(data)) return data
    logger.warn(`the saved signature of user ${user.remoteId} is no picture`)
    return null
  } catch (error) {
    logger.error(
      `Error loading signature data for user ${user.remoteId}, error=${describeError(error)}`,
    )
    return null
  }
}

export async function deleteSavedUserSignatureData(user: Signer | null) {
  assert(user?.remoteId, 'Must have valid user to delete signature data from local storage')
  const path = getSignaturePath(user)
  await files.delete(path).catch(error => {
    logger.warn(
      `failed to delete signature file for user =${user.remoteId} at path=${path}, error=${describeError(error)}`,
    )
  })
}
