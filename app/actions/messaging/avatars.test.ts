/*
 * Checks that the avatars of chat users are downloaded once, shared between users, and deleted
 * when nobody uses them. The simulated backend writes real files to the temporary folder, so the
 * tests can compare the paths in the state with the files that are left.
 */
import { createDeferred } from 'app/core/async/Deferred'
import { files } from 'app/platform/files'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { beforeEach, expect, test, vi } from 'vitest'
import { getAbsoluteChatAvatarPath, updateChatUserAvatar } from './avatars'

let phone: Awaited<ReturnType<typeof startPhoneWithDriver>>

beforeEach(async () => {
  phone = await startPhoneWithDriver()
  vi.spyOn(phone.backend, 'getDriverAvatar').mockImplementation(async (_, id) => {
    if (id === 'lost') throw new Error('no network')
    const path = `${files.temporary}/${crypto.randomUUID()}.png`
    // The content is the avatar's ID, which lets a test tell whose picture a file holds.
    await files.write(path, id)
    return { path }
  })
})

const update = (identity: string, avatarId: string | null) =>
  phone.dispatch(updateChatUserAvatar(identity, avatarId))
const getPath = (identity: string) =>
  phone.getState().messages.userAvatarPaths.find(user => user.identity === identity)?.avatarPath
const listFiles = async () =>
  (await files.list(files.temporary)).filter(name => name.startsWith('chat_avatar_')).sort()

test('an avatar is kept as long as someone uses it', async () => {
  await update('a', 'urn:p.1')
  await update('b', 'urn:p.1')
  // The second user gets the file that was downloaded for the first.
  expect(phone.backend.getDriverAvatar).toHaveBeenCalledOnce()
  expect(await files.readText(getAbsoluteChatAvatarPath(getPath('b')!))).toBe('urn:p.1')
  await update('a', 'urn:p.2')
  expect(await listFiles()).toEqual(['chat_avatar_urn:p.1.png', 'chat_avatar_urn:p.2.png'])
  await update('b', null)
  expect(await listFiles()).toEqual(['chat_avatar_urn:p.2.png'])
  expect([getPath('a'), getPath('b')]).toEqual(['urn:p.2.png', undefined])
})

// The number counts the download of "p1" too. "lost" reaches the backend and fails there, which
// makes two, while the other IDs never get that far.
test.each([
  ['lost', 2],
  ['../../stolen', 1],
  ['', 1],
])('the unusable avatar ID "%s" leaves no file behind', async (id, downloads) => {
  await update('a', 'p1')
  await update('a', id)
  expect([getPath('a'), await listFiles()]).toEqual([undefined, []])
  expect(phone.getState().messages.downloadingUserAvatars).toEqual([])
  expect(phone.backend.getDriverAvatar).toHaveBeenCalledTimes(downloads)
})

test('the latest avatar is shown even if an older one is downloaded after it', async () => {
  const path = `${files.temporary}/late.png`
  // One promise tells that the first download has begun, and the other holds it back until "p2" is
  // in place.
  const [request, answer] = [createDeferred(), createDeferred<{ path: string }>()]
  vi.mocked(phone.backend.getDriverAvatar).mockImplementationOnce(() => {
    request.resolve()
    return answer.promise
  })
  const first = update('a', 'p1')
  await request.promise
  await update('a', 'p2')
  await files.write(path, 'late')
  answer.resolve({ path })
  await first
  expect(getPath('a')).toBe('p2.png')
})
