import { logoutRoutine, SET_USER, USER_DID_LOGIN, USER_DID_LOGOUT } from 'app/actions/profile'
import { delay, shield, waitForInterrupt } from 'app/core/tasks'
import { User } from 'app/models/ModelRegistry'
import { startApplication } from 'simulation/testing/application'
import { expect, onTestFinished, test } from 'vitest'
import { accountTasks, driverTasks } from '.'

/**
 * Replaces the driver's tasks with test tasks and returns their events. The second task is slow to
 * clean up.
 */
function replaceTasks() {
  const events: string[] = []
  const createTask = (name: string, cleanUpMs: number) =>
    function* run() {
      events.push(`${name} starts`)
      try {
        yield* waitForInterrupt()
      } finally {
        yield* shield(delay, cleanUpMs)
        events.push(`${name} ends`)
      }
    }
  const saved = [driverTasks.splice(0), accountTasks.splice(0)]
  driverTasks.push(createTask('first', 0), createTask('second', 300))
  accountTasks.push(createTask('sync', 0))
  onTestFinished(() => {
    driverTasks.splice(0, 2, ...saved[0])
    accountTasks.splice(0, 1, ...saved[1])
  })
  return events
}

test("a logout waits until all of the driver's tasks have cleaned up", async () => {
  const events = replaceTasks()
  const app = startApplication()
  await app.hasStarted()
  const logIn = (user: User) => {
    app.dispatch({ type: SET_USER, user })
    app.dispatch({ type: USER_DID_LOGIN, user })
  }
  const user = new User({ id: 1, remoteId: 'a', isLoggedIn: true })
  logIn(user)
  expect(events.splice(0)).toEqual(['first starts', 'second starts', 'sync starts'])

  // Finish the logout in the same dispatch in which the last task ends.
  const stop = app.subscribe(() => {
    if (events.length < 3) return
    stop()
    app.dispatch({ type: SET_USER, user: user.clone({ isLoggedIn: false }) })
    app.dispatch({ type: USER_DID_LOGOUT, user })
  })
  await app.dispatch(logoutRoutine(user))
  expect(events.splice(0)).toEqual(['first ends', 'sync ends', 'second ends'])

  logIn(new User({ id: 2, isLoggedIn: true }))
  expect(events.splice(0)).toEqual(['first starts', 'second starts'])

  // A logout can fail. The driver is then still logged in, and the tasks start again.
  await app.dispatch(logoutRoutine(user))
  app.dispatch({ type: USER_DID_LOGOUT, user })
  expect(events).toEqual(['first ends', 'second ends', 'first starts', 'second starts'])
})
