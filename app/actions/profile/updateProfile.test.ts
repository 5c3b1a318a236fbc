/*
 * Checks that changes to the driver's record reach both the store and the database, and that files
 * belonging to the driver stay in step with it. Each test gets a fresh log book, and the helpers
 * read the driver from it anew on each call, so they show the state after the latest change. Dirty
 * fields run through most cases: they mark what the driver changed and the backend hasn't
 * received.
 */
import { maybeCreateDailyLog } from 'app/actions/dailyLog'
import { Carrier } from 'app/models/ModelRegistry'
import { files } from 'app/platform/files'
import { getUser } from 'app/services/localStorage/accounts'
import { findModels } from 'app/services/localStorage/queries'
import { loadUserSignatureData, saveUserSignatureData } from 'app/services/signatureUtils'
import { signature } from 'simulation/backend/seed/signature'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { openLogBook } from 'simulation/testing/logBook'
import { beforeEach, expect, test } from 'vitest'
import {
  attachCarrierToUser,
  copyAvatarFromPath,
  getAbsoluteAvatarPath,
  loadUser,
  setUser,
  updateMinDailyLogSyncDate,
  updateProfile,
} from '.'

let book: Awaited<ReturnType<typeof openLogBook>>
// The picture and signature tests write real files, so both folders must exist before the book is
// opened.
beforeEach(async () => {
  await files.createFolder(files.library)
  await files.createFolder(files.temporary)
  book = await openLogBook()
})

const getDriver = () => book.getState().user!
const getSavedDriver = () => book.db.dispatch(getUser(getDriver().id!))

test('changes made at the same time are combined in the store and in the database', async () => {
  const { dispatch, getState } = book
  // Neither update is awaited, so the two overlap. Both set the first name, and the later call
  // must win without dropping the other's version.
  const changes = [
    dispatch(updateProfile({ firstName: 'Bea', version: 4 })),
    dispatch(updateProfile({ lastName: 'Low', firstName: 'Cleo' })),
  ]
  // Replaces the driver in the store while both updates are still pending. The token must survive,
  // so an update may not write back a copy of the driver taken when it started.
  dispatch(setUser(getDriver().clone({ accessToken: 'abc' })))
  await Promise.all(changes)
  // The version was changed too but isn't dirty, because findChanged leaves out the fields in
  // User.skipDirtyFields.
  const expected = { firstName: 'Cleo', lastName: 'Low', dirtyFields: ['firstName', 'lastName'] }
  expect(getDriver()).toMatchObject({ ...expected, version: 4, accessToken: 'abc' })
  expect(await getSavedDriver()).toMatchObject({ ...expected, version: 4 })
  expect(getState().sync.resources).toContain('UPLOADS/DRIVER_PROFILE')

  // Values from the backend clear the dirty mark of the fields they contain. The last name isn't
  // among them and still waits for its upload.
  await dispatch(updateProfile({ firstName: 'Cleo', state: 'TX' }, { isDirty: false }))
  expect(getDriver().dirtyFields).toEqual(['lastName'])
})

// With today on 2024-03-20, the latest possible start is 2024-03-05, 15 days earlier. An earlier
// date such as 2024-02-28 is kept, while 2024-03-10 is moved back to the limit.
test.each([
  [null, '2024-03-05'],
  ['2024-02-28', '2024-02-28'],
  ['2024-03-10', '2024-03-05'],
])('if the logs start on %s, those from %s on are synced', async (date, expected) => {
  const { dispatch } = book
  await dispatch(updateMinDailyLogSyncDate(date))
  // There is no log for today yet, so the limit can't be worked out and the date stays unset.
  expect(getDriver().minDailyLogSyncDate).toBeNull()
  await dispatch(maybeCreateDailyLog('2024-03-20'))
  await dispatch(updateMinDailyLogSyncDate(date))
  // A date that is already set isn't replaced, so this call changes nothing.
  await dispatch(updateMinDailyLogSyncDate('2020-01-01'))
  expect(getDriver()).toMatchObject({ minDailyLogSyncDate: expected, dirtyFields: [] })
})

test("a carrier from the backend is stored once, and a new one loads the driver's data", async () => {
  const { db, dispatch, getState, actionTypes } = book
  // Counts how often the logs were put into the store, which shows whether the driver's data was
  // loaded.
  const countLoads = () => actionTypes.filter(type => type === 'dailyLog/SET_LOGS').length
  const carrier = new Carrier({ remoteId: '7', name: 'Old', timezone: 'America/Chicago' })
  await dispatch(attachCarrierToUser(carrier))
  expect(countLoads()).toBe(1)
  // The remote ID is the same, so the stored carrier is renamed instead of a second one being
  // added, and the logs aren't loaded again.
  await dispatch(attachCarrierToUser(carrier.clone({ name: 'New' })))
  expect(countLoads()).toBe(1)
  const stored = await db.dispatch(findModels(Carrier).filter('remoteId = @id', ['7']))
  expect(stored).toMatchObject([{ id: getDriver().carrierId, name: 'New' }])
  expect(getState().carrier).toEqual(stored[0])
  expect((await getSavedDriver()).carrierId).toBe(stored[0].id)
})

test('the old picture is deleted only after the record refers to the new one', async () => {
  const { db, dispatch } = book
  const copyPicture = async (content: string, options?: { isNew: boolean }) => {
    const path = `${files.temporary}/${content}.jpg`
    await files.write(path, content)
    await dispatch(copyAvatarFromPath(path, options))
    return getDriver().avatarPath!
  }
  const first = await copyPicture('first')
  // The record holds a bare file name. The folder is added by getAbsoluteAvatarPath.
  expect(first).toMatch(/^[\w-]+\.jpg$/)
  expect(getDriver().dirtyFields).toEqual(['avatarId'])
  // A picture that isn't new came from the backend, so it also clears the mark left by the first
  // one.
  const second = await copyPicture('second', { isNew: false })
  expect(getDriver().dirtyFields).toEqual([])
  expect(await files.exists(getAbsoluteAvatarPath(first))).toBe(false)

  // Makes saving the driver fail after the new picture has been chosen. The record must go on
  // naming the second picture, and that file must still be there.
  await fillDisk(db, 'user', 'UPDATE')
  await expect(copyPicture('third')).rejects.toThrow('disk is full')
  expect(getDriver().avatarPath).toBe(second)
  expect(await files.readText(getAbsoluteAvatarPath(second))).toBe('second')

  await makeRoom(db)
  await dispatch(copyAvatarFromPath(null))
  expect(getDriver()).toMatchObject({ avatarPath: null, dirtyFields: ['avatarId'] })
  expect(await files.exists(getAbsoluteAvatarPath(second))).toBe(false)
})

test('a saved signature is loaded with its driver, unless it is damaged', async () => {
  const driver = getDriver().clone({ remoteId: '12' })
  // Takes the part after the comma, which is the form in which the signature is stored.
  const picture = signature.split(',')[1]
  await saveUserSignatureData(driver, picture)
  await book.dispatch(loadUser(driver))
  expect(getDriver().signatureData).toBe(picture)
  // One is a picture cut off after 200 characters and the other was never one. Either must load as
  // no signature.
  for (const broken of [picture.slice(0, 200), 'no picture']) {
    await saveUserSignatureData(driver, broken)
    await book.dispatch(loadUser(driver))
    expect(getDriver().signatureData).toBeNull()
  }

  // The remote ID becomes part of a file name, so one with a path in it is refused on saving and
  // finds nothing on loading.
  const stranger = { remoteId: '../12' }
  await expect(saveUserSignatureData(stranger, 'x')).rejects.toThrow('cannot name a file')
  expect(await loadUserSignatureData(stranger)).toBeNull()
})
