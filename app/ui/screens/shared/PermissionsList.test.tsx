// @vitest-environment happy-dom
import { permissions } from 'app/platform/permissions'
import type { Permissions } from 'app/platform/permissions/types'
import { startPhone } from 'simulation/testing/phone'
import { drawScreen, findControls, getName, press, waitFor } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { PermissionsList } from './PermissionsList'

test('undecided permissions can be requested, and denied ones lead to the settings', async () => {
  // Stands in for the phone's permission state. The mocked `request` changes it, so a later `read`
  // sees the new answer.
  const answers = { location: 'undetermined', storage: 'denied', pushNotifications: 'granted' }
  vi.spyOn(permissions as Permissions, 'read').mockImplementation(async name => answers[name])
  vi.spyOn(permissions, 'request').mockImplementation(async name => {
    answers[name] = 'granted'
  })
  // Opening the settings fails here, and the test goes on regardless: Storage must keep its
  // button.
  const openSettings = vi.spyOn(permissions, 'openSettings').mockRejectedValue(new Error('none'))
  await drawScreen(await startPhone(), <PermissionsList hideGranted />)
  const getNames = () => findControls('[role=button]').map(getName)

  // The labels join the caption and the title. Push notifications have no row.
  expect(getNames()).toEqual(['ALLOW, Location', 'OPEN SETTINGS, Storage'])
  await press('OPEN SETTINGS')
  expect(openSettings).toHaveBeenCalledOnce()
  await press('ALLOW')
  await waitFor(() => document.body.textContent?.includes('GRANTED'))
  // The Location row still shows GRANTED, although `hideGranted` is set, but its disabled button
  // no longer counts among the controls.
  expect(getNames()).toEqual(['OPEN SETTINGS, Storage'])
})
