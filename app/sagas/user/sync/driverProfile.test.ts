/*
 * Runs the profile sync of a simulated phone against a simulated server, where an office can
 * change the same driver. The tests make changes on one side or both, sync everything or only the
 * named resources, and then check the store, the server's records or the phone's files. Empty
 * `dirtyFields` mean that no change of the driver is left to upload. Some tests go on with a
 * second or restarted phone, to show what the server or the phone's folder has kept.
 */
import { acceptCarrierInvitation } from 'app/actions/carrierSelection'
import { login } from 'app/actions/onboarding'
import {
  continueLogoutAfterFailure,
  copyAvatarFromPath,
  getAbsoluteAvatarPath,
  markUserAsLoggedIn,
  markUserAsLoggedOut,
  updateProfile,
} from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { loadVehicle, updateVehicleQuirks } from 'app/actions/vehicle'
import { Carrier, User } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { demoDriver } from 'simulation/backend/seed'
import { corruptResponse, refuse } from 'simulation/testing/faults'
import { startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { expect, test } from 'vitest'

const { DOWNLOAD_DRIVER_PROFILE, UPLOAD_DRIVER_PROFILE } = SyncResources

// Three phone numbers compete: the office sets the one ending in 0000, the driver then picks 1111,
// and changes it to 2222 during the upload. The last must win on both sides, while the office's
// `allow_yard_move` survives, because the driver never touched it.
test('changes by the driver and by the office are merged, whoever was first', async () => {
  const { backend, dispatch, driver, getState, office, server } = await startLoggedInPhone()
  const getRemote = () => server.db.drivers.get(getState().user!.remoteId)!
  await office.updateDriver({ ...driver, allow_yard_move: false, phone_number: '18165550000' })
  const { updateDriverInfo } = backend
  backend.updateDriverInfo = async (...args) => {
    // Restoring the original first makes this a one-time interception, so later uploads go
    // straight through.
    backend.updateDriverInfo = updateDriverInfo
    // The driver changes the value again while the first one is being uploaded.
    await dispatch(updateProfile({ phoneNumber: '18165552222' }))
    // The arguments were built before the second change, so this request still carries 1111 while
    // the store already holds 2222.
    return updateDriverInfo(...args)
  }
  await dispatch(updateProfile({ phoneNumber: '18165551111', lastName: 'Lee' }))
  await dispatch(forceSync())
  await dispatch(forceSync())

  expect(getRemote()).toMatchObject({
    allow_yard_move: false,
    last_name: 'Lee',
    phone_number: '18165552222',
  })
  expect(getState().user).toMatchObject({
    allowYardMove: false,
    dirtyFields: [],
    lastName: 'Lee',
    phoneNumber: '18165552222',
    version: getRemote().version,
  })
  // Today's log has a driver of its own, so the new name has to arrive there as well.
  expect(getState().dailyLogs.today!.driver.lastName).toBe('Lee')
})

// In the first row nobody else touches the number, so the driver's 1111 reaches the server. In the
// second, the office sets 0000 between logout and login, and the driver's older change gives way.
test.each([
  [false, '18165551111'],
  [true, '18165550000'],
])(
  'changes left at the logout are uploaded at the login, unless the office was first: %s',
  async (isLate, phone) => {
    const { dispatch, driver, getState, office, server } = await startLoggedInPhone()
    await dispatch(forceSync())
    await dispatch(updateProfile({ phoneNumber: '18165551111' }))
    // Logs out while the new number is still waiting for its upload.
    await dispatch(continueLogoutAfterFailure())
    if (isLate) await office.updateDriver({ ...driver, phone_number: '18165550000' })
    await dispatch(login(demoDriver))
    expect(getState().user).toMatchObject({ dirtyFields: [], phoneNumber: phone })
    expect(server.db.drivers.get(getState().user!.remoteId)).toMatchObject({ phone_number: phone })
  },
)

test('pictures are synced both ways, and a missing one holds nothing up', async () => {
  const { backend, dispatch, driver, getState, office, server } = await startLoggedInPhone()
  const picture = `${files.temporary}/picture.png`
  // The content only has to differ from the `[4, 5]` written later, so that the bytes tell which
  // picture the phone has.
  await files.write(picture, new Uint8Array([1, 2, 3]))
  await dispatch(copyAvatarFromPath(picture))
  await dispatch(forceSync())
  const own = getState().user!
  expect(own).toMatchObject({ avatarId: expect.any(String), dirtyFields: [] })

  await files.write(picture, new Uint8Array([4, 5]))
  // Goes to the backend directly, past the store, so the phone sees the new picture as a change
  // made elsewhere.
  const sent = await backend.updateDriverInfo(own.accessToken!, own.version!, { avatar: picture })
  await dispatch(forceSync([DOWNLOAD_DRIVER_PROFILE]))
  const { avatarId, avatarPath } = getState().user!
  expect(avatarId).toBe(sent.avatarId)
  expect([...(await files.readBytes(getAbsoluteAvatarPath(avatarPath!)))]).toEqual([4, 5])
  // The merge has to delete the replaced file, or old pictures would pile up on the phone.
  expect(await files.exists(getAbsoluteAvatarPath(own.avatarPath!))).toBe(false)

  await dispatch(copyAvatarFromPath(null))
  // The office changes another field meanwhile, so the removal of the picture must survive a merge
  // with a newer version of the profile.
  await office.updateDriver({ ...driver, allow_yard_move: false })
  await dispatch(forceSync([DOWNLOAD_DRIVER_PROFILE, UPLOAD_DRIVER_PROFILE]))
  expect(getState().user).toMatchObject({ avatarId: null, dirtyFields: [] })
  expect(server.db.drivers.get(own.remoteId)).toMatchObject({ avatar_id: null })

  // No picture exists under this ID. The sync must still succeed, keeping the ID but no path.
  await office.updateDriver({ ...driver, avatar_id: 'gone' })
  await dispatch(forceSync([DOWNLOAD_DRIVER_PROFILE]))
  expect(getState().user).toMatchObject({ avatarId: 'gone', avatarPath: null })
})

test('a driver who changes carriers keeps the logs', async () => {
  const { dispatch, driver, getState, office, server } = await startLoggedInPhone()
  const [vehicle] = server.db.vehicles.all()
  await dispatch(loadVehicle(vehicle.vin, true))
  await dispatch(updateVehicleQuirks({ rpmq: 1 }))
  await office.updateDriver({ ...driver, carrier_id: null })
  await dispatch(forceSync())
  // The old carrier's log continues until the logout. The old carrier's vehicle doesn't prevent the
  // logout.
  expect(getState().carrier).toMatchObject({ remoteId: '100' })
  // Remembered to show below that the second phone gets the same number of logs from the server.
  const { length } = getState().dailyLogs.all
  await dispatch(markUserAsLoggedOut())
  await dispatch(login(demoDriver))
  expect(getState()).toMatchObject({ carrier: null, user: { isOnboardedLocally: false } })

  const newPhone = await startPhoneOf(server)
  // The driver is still logged in on the first phone, hence `force`.
  await newPhone.dispatch(login({ ...demoDriver, force: true }))
  await office.inviteDriver({ ...driver, carrier_id: '101' })
  await newPhone.dispatch(acceptCarrierInvitation(new Carrier({ remoteId: '101' })))
  await newPhone.dispatch(markUserAsLoggedIn())
  expect(newPhone.getState().carrier).toMatchObject({ remoteId: '101' })
  expect(newPhone.getState().dailyLogs.all).toHaveLength(length)
  // Moving straight to another carrier takes effect with the next download, unlike the removal
  // above, which waited for a new login.
  await office.updateDriver({ ...driver, carrier_id: '102' })
  await newPhone.dispatch(forceSync([DOWNLOAD_DRIVER_PROFILE]))
  expect(newPhone.getState().carrier).toMatchObject({ remoteId: '102' })
})

test('a version that the backend does not accept back holds up no later change', async () => {
  const { dispatch, driver, getState, office, server } = await startLoggedInPhone()
  const change = async (allow_yard_move: boolean) => {
    await office.updateDriver({ ...driver, allow_yard_move })
    await dispatch(forceSync([DOWNLOAD_DRIVER_PROFILE]))
    return getState().user!.allowYardMove
  }
  // 2 ** 31 is 2147483648, one more than the largest signed 32-bit integer. The phone gets this
  // version with the first change and must still receive the later ones.
  const stopFault = corruptResponse(server, 'driver_version', data => {
    data.driver.version = 2 ** 31
  })
  await change(false)
  stopFault()
  // The elements are evaluated in order, so each change is downloaded and read before the next.
  // The values alternate, so a stuck profile would show.
  expect([await change(true), await change(false)]).toEqual([true, false])
})

test('every profile field that the driver can change is on the next phone', async () => {
  const { dispatch, getState, server } = await startLoggedInPhone()
  // These fields get real choices, since a generated text such as `state 7` would not be one.
  const chosen: Partial<User> = {
    state: 'TX',
    hosRulesMode: 'INTRA_US_TX',
    vehicleType: 'passenger',
    dutyCycleType: 'TX_70/7',
    savedDevices: [{ uid: 'PT30 7', displayName: 'PT30 7' }],
  }
  // A new email address needs the password, and the picture is a file.
  const names = Object.keys(User.fields).filter(
    name => ![...User.skipDirtyFields, 'email', 'avatarId'].includes(name),
  ) as (keyof User)[]
  const user = getState().user!
  const changes = Object.fromEntries(
    names.map(name => {
      // Flags are recognized by sharing the codec of a known flag. A flag that is false becomes
      // true, and `lastName` becomes `lastName 7`, so each generated value differs from the
      // current one.
      const isFlag = User.fields[name].codec === User.fields.isOnboardedLocally.codec
      return [name, chosen[name] ?? (isFlag ? !user[name] : `${name} 7`)]
    }),
  )
  await dispatch(updateProfile(changes))
  await dispatch(forceSync())
  expect(getState().user!.dirtyFields).toEqual([])
  // Without a folder, the phone has no earlier data to start from, so the values must come from
  // the server.
  const next = await startPhoneOf(server)
  await next.dispatch(login({ ...demoDriver, force: true }))
  expect(next.getState().user).toMatchObject(changes)
})

test('the driver is notified once of each value that the backend refuses', async () => {
  const phone = await startLoggedInPhone()
  const { folder, server } = phone
  // Refuses any update that contains the duty cycle, including the first one with both fields. The
  // last name gets through only because the fields are then sent one by one.
  refuse(server, 'update_driver', 'ValidationError', ({ input }) => 'duty_cycle_type' in input)
  const choose = async (
    { dispatch, getState }: Pick<typeof phone, 'dispatch' | 'getState'>,
    cycle: string,
  ) => {
    await dispatch(updateProfile({ dutyCycleType: cycle, lastName: 'Lee' }))
    await dispatch(forceSync())
    return getState().notifications.toastNotifications.map(({ text }) => text)
  }
  const text =
    "Your carrier's office has not accepted your new duty cycle. Please ask your carrier."
  expect(await choose(phone, 'US_60/7')).toEqual([text])
  expect(server.db.drivers.get(phone.getState().user!.remoteId)).toMatchObject({ last_name: 'Lee' })
  await phone.end()

  // The same folder brings back what the phone had stored, including which value was refused.
  const restarted = await startPhoneOf(server, folder)
  expect(await choose(restarted, 'US_60/7')).toEqual([])
  expect(await choose(restarted, 'TX_70/7')).toEqual([text])
  // The list grows with each new notice. US_60/7 was already reported before the restart, so it
  // adds none, but TX_70/7 adds one. Going back to US_60/7 counts as a new choice and adds
  // another.
  expect(await choose(restarted, 'US_60/7')).toEqual([text, text])
})
