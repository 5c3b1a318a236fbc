import { setCurrentDutyStatus } from 'app/actions/eld'
import { login } from 'app/actions/onboarding'
import { copyAvatarFromPath, getAbsoluteAvatarPath, updateProfile } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { getVehicleByVin, loadVehicle } from 'app/actions/vehicle'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { demoDriver } from 'simulation/backend/seed'
import { garble, refuse } from 'simulation/testing/faults'
import { startPhoneWithOffice } from 'simulation/testing/office'
import { expect, test } from 'vitest'

const everything = Object.values(SyncResources)

type Phone = Awaited<ReturnType<typeof startPhoneWithOffice>>

/** Each spoils one thing, and may give a check of what else must have got through. */
const faults: Record<string, (phone: Phone) => Promise<(() => unknown) | undefined>> = {
  async 'a vehicle is gone'({ dispatch, server }) {
    const [gone, changed] = server.db.vehicles.all()
    for (const { vin } of [gone, changed]) await dispatch(loadVehicle(vin, true))
    refuse(server, 'node(', 'NodeNotFound', ({ vehicle_id }) => vehicle_id === gone.id)
    server.db.vehicles.save({ ...changed, power_unit_number: 'PL-900', version: 7 })
    return async () =>
      expect(await dispatch(getVehicleByVin(changed.vin))).toMatchObject({
        cmvPowerUnitNumber: 'PL-900',
      })
  },
  async 'the old carrier is gone'({ driver, getState, office, server }) {
    await office.updateDriver({ ...driver, carrier_id: '101' })
    refuse(server, 'node(', 'NodeNotFound', ({ carrier_id }) => carrier_id === '100')
    return () => expect(getState().carrier).toMatchObject({ remoteId: '101' })
  },
  async 'a change of the profile is refused'({ dispatch, getState, server }) {
    refuse(server, 'update_driver', 'ValidationError', ({ input }) => 'phone_number' in input)
    await dispatch(updateProfile({ phoneNumber: '1', lastName: 'Lee' }))
    return () => {
      expect(server.db.drivers.get(getState().user!.remoteId)).toMatchObject({ last_name: 'Lee' })
      expect(getState().user).toMatchObject({ phoneNumber: '1', dirtyFields: ['phoneNumber'] })
    }
  },
  async 'a new picture is lost'({ dispatch, getState }) {
    const picture = `${files.temporary}/picture.png`
    await files.write(picture, new Uint8Array([1, 2, 3]))
    await dispatch(copyAvatarFromPath(picture))
    await files.delete(getAbsoluteAvatarPath(getState().user!.avatarPath!))
    return () => expect(getState().user).toMatchObject({ avatarPath: null, dirtyFields: [] })
  },
  async 'a change request has no date'({ driver, getState, office, server }) {
    const { date } = getState().dailyLogs.all.at(-2)!
    const ask = (field: string) =>
      office.requestChange({
        ...driver,
        date,
        type: 'EDIT_HEADER_FIELD',
        payload: { field, value: '7' },
      })
    const requests = [await ask('shipping_info'), await ask('trailer_info')]
    garble(server, 'pending_daily_log_change_requests', ({ viewer }) => {
      viewer.pending_daily_log_change_requests.nodes[0].min_date = null
    })
    return () => expect(getState().changeRequests.all).toMatchObject([{ remoteId: requests[1].id }])
  },
}

test.each(Object.entries(faults))('%s: the log still goes its way', async (_, spoil) => {
  const phone = await startPhoneWithOffice()
  const { dispatch, getState, server } = phone
  await dispatch(forceSync(everything))
  const check = await spoil(phone)
  await dispatch(setCurrentDutyStatus(4, true, 'still there', 'Depot'))
  await dispatch(forceSync(everything))
  expect(JSON.stringify(server.db.getLogBook(getState().user!.remoteId!))).toContain('still there')
  await check?.()
})

test.each(['update_daily_logs', 'daily_logs', 'vehicle'])(
  'a driver known to the phone gets in while the back-end refuses %s',
  async field => {
    const { dispatch, getState, server } = await startPhoneWithOffice()
    const { length } = getState().dailyLogs.all
    await dispatch(setCurrentDutyStatus(4, true, 'not sent', 'Depot'))
    const mend = refuse(server, field, 'InternalError')
    await dispatch(login(demoDriver))
    expect(getState().dailyLogs.all).toHaveLength(length)
    expect(getState().sync.isSyncing).toBe(false)
    mend()
  },
)
