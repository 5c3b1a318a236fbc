/*
 * Runs the whole application against a faked permission reader and checks which states reach the
 * store. The tests' `answers` object is changed between the steps, so each scan reads new values:
 * at startup, when the app becomes active, and after a request.
 */
import { SET_APP_STATE } from 'app/actions/app'
import { requestPermission } from 'app/actions/permissions'
import { permissions } from 'app/platform/permissions'
import { startApplication } from 'simulation/testing/application'
import { expect, test, vi } from 'vitest'

test('the store follows the permissions of the phone', async () => {
  const answers = { location: 'denied', pushNotifications: 'provisional', storage: 'granted' }
  vi.spyOn(permissions, 'read').mockImplementation((async (name: keyof typeof answers) => {
    if (answers[name] === 'failure') throw new Error('the phone does not say')
    return answers[name]
  }) as never)
  // The request fails on purpose. The scan after it must still run and bring the new answer to the
  // store.
  const request = vi.spyOn(permissions, 'request').mockRejectedValue(new Error('not now'))
  const { hasStarted, getState, dispatch } = startApplication()
  await hasStarted()
  // 'provisional' is not an answer that the app knows, so it ends up as 'undetermined'.
  const states = { location: 'denied', pushNotifications: 'undetermined', storage: 'authorized' }
  expect(getState().permissions).toEqual(states)

  answers.location = 'granted'
  answers.storage = 'failure'
  dispatch({ type: SET_APP_STATE, appState: 'active' })
  const expected = { ...states, location: 'authorized', storage: 'undetermined' }
  await expect.poll(() => getState().permissions).toEqual(expected)

  answers.location = 'denied'
  dispatch(requestPermission('location'))
  await expect.poll(() => getState().permissions.location).toBe('denied')
  expect(request.mock.calls).toEqual([['location']])
})
