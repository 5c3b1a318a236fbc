/*
 * Checks which values win when a driver's local profile is merged with backend data, and which
 * fields are sent back. The tests share one `user` and one `remote`: both dirty fields matter,
 * because the first name differs from the backend's while the email already matches it.
 */
import { expect, test } from 'vitest'
import { User } from './User'

const user = new User({
  remoteId: '7',
  version: 1,
  firstName: 'Ann',
  lastName: 'Lee',
  email: 'a@x.com',
  savedDevices: [{ uid: 'PT30 1', displayName: 'PT30' }],
  dirtyFields: ['firstName', 'email'],
})

const remote = {
  id: '7',
  version: 2,
  first_name: 'Anna',
  last_name: 'Smith',
  email: 'a@x.com',
  hos_rules_mode: 'FMCSA',
  saved_devices: [{ uid: 'PT30 1', displayName: 'PT30' }],
}

test('merging with the backend keeps unsent changes, unless it overwrites them', () => {
  const merged = user.mergeWithBackend(remote)
  expect(merged).toMatchObject({ firstName: 'Ann', lastName: 'Smith', version: 2 })
  // The email is equal on both sides, so nothing is left to upload and its dirty mark is dropped.
  expect(merged.dirtyFields).toEqual(['firstName'])
  // `toBe` checks identity: a list with equal content is left out of the changes, so the merged
  // user keeps the same array.
  expect(merged.savedDevices).toBe(user.savedDevices)

  const overwritten = user.mergeWithBackend(remote, { overwrite: true })
  expect(overwritten).toMatchObject({ firstName: 'Anna', dirtyFields: [], isDirty: false })
})

test('merging changes only the requested fields, and rejects data of another account', () => {
  const merged = user.mergeWithBackend(remote, { fields: ['firstName', 'version'] })
  // The email stays dirty although it matches, because fields outside the request aren't compared
  // at all.
  expect(merged).toMatchObject({ lastName: 'Lee', version: 2, dirtyFields: user.dirtyFields })
  expect(() => user.mergeWithBackend({ ...remote, id: '8' })).toThrow('remoteId does not match')
})

// A dirty picture is kept only if its path differs from the backend's file: `mine.jpg` stays with
// a null ID, while `new.jpg` takes the ID `new`.
test.each([
  ['old.jpg', [], 'new', 'new.jpg'],
  ['mine.jpg', ['avatarId'], null, 'mine.jpg'],
  ['new.jpg', ['avatarId'], 'new', 'new.jpg'],
])(
  'a driver with the picture %s and the dirty fields %j has the avatar ID %s after a merge',
  (avatarPath, dirtyFields, id, path) => {
    const merged = user
      .clone({ avatarPath, dirtyFields })
      .mergeWithBackend({ ...remote, avatar_id: 'new' }, { avatarPath: 'new.jpg' })
    expect(merged).toMatchObject({ avatarId: id, avatarPath: path })
    expect(merged.isDirty).toBe(id === null)
  },
)

test('only fields that the backend stores are sent to it', () => {
  expect(user.toBackend(['avatarId', 'firstName', 'carrierId'])).toEqual({ first_name: 'Ann' })
  // This field has a backend name, but is listed explicitly among those that never become dirty.
  expect(User.skipDirtyFields).toContain('allowYardMove')
  expect(User.skipDirtyFields).not.toContain('avatarId')
})
