/*
 * Plays map downloads and the start and stop of the navigation through on a simulated phone, from
 * the dispatched action to the resulting state. Each test begins with start(), whose getMapping
 * reads the store afresh at every call, so that polls see later changes. The store's isReady and
 * the isReady of the navigation service are separate flags, and the tests choose the one that
 * matters to them.
 */
import { pauseDownload, resumeDownload, startDownload } from 'app/actions/mapping'
import { login } from 'app/actions/onboarding'
import { PERMISSIONS_CHANGED } from 'app/actions/permissions/types'
import {
  markUserAsLoggedIn,
  markUserAsLoggedOut,
  resumeAfterFailedLogout,
} from 'app/actions/profile'
import { PermissionStates } from 'app/models/profile/PermissionTypes'
import { NavigationEngine } from 'app/services/navigation/NavigationEngine'
import { demoDriver } from 'simulation/backend/seed'
import { createMissingMaps } from 'simulation/missingMaps'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test, vi } from 'vitest'

async function start() {
  const phone = await startPhoneWithDriver()
  const getMapping = () => phone.getState().mapping
  return { ...phone, getMapping }
}

test('a map download continues after a pause and after a full disk', async () => {
  const { dispatch, getMapping, mapping } = await start()
  await expect.poll(() => getMapping().isReady).toBe(true)
  const engine = mapping.sdk as NavigationEngine
  engine.takeMaps(createMissingMaps(3))
  await expect.poll(() => getMapping().isMapDownloadNeeded).toBe(true)

  const getDownload = () => getMapping().mapDownloadState
  await dispatch(startDownload())
  await expect.poll(() => getMapping().mapDownloadProgress).toBeGreaterThan(0)
  await dispatch(pauseDownload())
  await expect.poll(getDownload).toBe('paused')
  await dispatch(resumeDownload())
  // The resumed download runs into the full disk. The state keeps the engine's response as the
  // error, and a further startDownload has to clear it again.
  await expect.poll(getDownload).toBe('error')
  expect(getMapping().mapDownloadError).toBe('mapDownloadResponseFailureInsufficientDiskSpace')
  await dispatch(startDownload())
  await expect.poll(() => getMapping().isMapDownloadNeeded).toBe(false)
  expect(getMapping()).toMatchObject({ mapDownloadState: 'idle', mapDownloadError: null })
})

test('the first maps make the navigation ready and show the map', async () => {
  // Just the first query finds no maps, which sends the start into the branch that asks for a
  // download. The spy must be in place before the phone starts, because the query is part of the
  // start.
  vi.spyOn(NavigationEngine.prototype, 'getInstalledMaps').mockResolvedValueOnce([])
  const { dispatch, getMapping, mapping } = await start()
  await expect.poll(() => getMapping().isMapDownloadNeeded).toBe(true)
  expect(getMapping().isReady).toBe(false)
  const maps = createMissingMaps(0.5)
  ;(mapping.sdk as NavigationEngine).takeMaps(maps)
  await dispatch(startDownload())
  await expect.poll(() => getMapping().mapDownloadState).toBe('error')
  await dispatch(startDownload())
  await expect.poll(() => getMapping().isReady).toBe(true)
  await expect.poll(() => getMapping().hideMapView).toBe(false)
})

test('the navigation waits for the permissions', async () => {
  const { dispatch, getMapping, getState, mapping } = await start()
  await expect.poll(() => getMapping().isReady).toBe(true)
  const { permissions } = getState()
  // Stopping the service directly leaves the carrier's settings as they are, so it is the rejected
  // permission that has to hold back a restart.
  await mapping.stop()
  dispatch({
    type: PERMISSIONS_CHANGED,
    permissions: { ...permissions, location: PermissionStates.Rejected },
  })
  // A poll would succeed at once, because isReady is already false. The wait gives an unwanted
  // start time to show.
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(mapping.isReady).toBe(false)
  dispatch({ type: PERMISSIONS_CHANGED, permissions })
  await expect.poll(() => mapping.isReady).toBe(true)
})

test('the navigation keeps running if the driver stays logged in after a failed logout', async () => {
  const { backend, dispatch, getMapping, mapping } = await start()
  await expect.poll(() => getMapping().isReady).toBe(true)
  backend.simulateConnectionFailed = true
  // The driver stays logged in when the logout fails, so stopMappingOnLogout has to leave the
  // navigation running.
  await expect(dispatch(markUserAsLoggedOut())).rejects.toThrow()
  await dispatch(resumeAfterFailedLogout())
  // Again a poll would prove nothing, because isReady is true from the beginning.
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(mapping.isReady).toBe(true)
})

test('the navigation is ready for the next driver', async () => {
  const { dispatch, getMapping, getState, mapping } = await start()
  await expect.poll(() => getMapping().isReady).toBe(true)
  await dispatch(markUserAsLoggedOut())
  // Wait for the stop before the next login. Otherwise the last poll could be satisfied by the
  // readiness left over from the first driver.
  await expect.poll(() => mapping.isReady).toBe(false)
  await dispatch(login({ ...demoDriver, email: 'codriver@korvanta.example' }))
  await dispatch(markUserAsLoggedIn())
  expect(getState().user?.firstName).toBe('Marcus')
  await expect.poll(() => getMapping().isReady && getMapping().isSingleSearchReady).toBe(true)
})
