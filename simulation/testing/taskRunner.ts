/*
 * Runs a task runner's middleware inside a minimal Redux store, whose state is the list of
 * dispatched action types. Errors that the runner reports land in arrays that the test can read.
 */
import { createTaskRunner } from 'app/core/tasks/index'
import { applyMiddleware, createStore, type Dispatch, type UnknownAction } from 'redux'

type Thunk = (dispatch: Dispatch) => unknown

/** Creates a task runner with a store that records the types of its actions. */
export function createTestRunner(services = {}) {
  const errors: unknown[] = []
  const stacks: string[] = []
  const runner = createTaskRunner({
    context: { services } as never,
    onError: (error, taskStack) => {
      errors.push(error)
      stacks.push(taskStack)
    },
  })
  // The list starts with the type of Redux's own init action. Functions are called before
  // `runner.middleware`, so they reach neither it nor the list.
  const store = createStore(
    (types: string[] = [], action: UnknownAction) => [...types, action.type],
    applyMiddleware(
      ({ dispatch }) =>
        next =>
        action =>
          typeof action === 'function' ? (action as Thunk)(dispatch) : next(action),
      runner.middleware,
    ),
  )
  const send = (...types: string[]) => {
    for (const type of types) store.dispatch({ type })
  }
  return { run: runner.run, send, store, errors, stacks }
}

/**
 * Keeps whatever awaits it pending, since the promise doesn't settle.
 */
export const never = () => new Promise<never>(() => {})
