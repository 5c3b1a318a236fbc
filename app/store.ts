/*
 * Builds the Redux store together with the task runner, and gives both tasks and function actions
 * one shared context. An action that is a function is called with that context; other actions pass
 * through the runner's middleware to the reducer. The context is completed last, so no task or
 * function action may run before `createAppStore` returns.
 */
import { Config } from 'app/core/Config'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { Action } from 'app/core/store'
import { callInThread, createTaskRunner, type TaskHandle } from 'app/core/tasks'
import { crashReporter } from 'app/platform/crashReporter'
import { rootReducer } from 'app/reducers'
import {
  applyMiddleware,
  compose,
  createStore,
  type Middleware,
  type Store as ReduxStore,
  type StoreEnhancer,
} from 'redux'
import type { Dispatch, Services, State } from './types'

const sagaLogger = getLogger('app.sagaLog')
const actionLogger = getLogger('app.actionLog')

export interface Store extends Omit<ReduxStore<State, Action>, 'dispatch'> {
  dispatch: Dispatch
  /** Runs a task on the store's task runner. */
  runSaga: <A extends unknown[]>(task: (...args: A) => unknown, ...args: A) => TaskHandle
}

/** Creates the store, and adds it to `services` itself, so that all code shares one object. */
export function createAppStore(services: Omit<Services, 'store' | 'runSaga'>): Store {
  // The cast promises `store`, `dispatch` and `getState` early; they are missing until the
  // `Object.assign` below.
  const context = services as Services & Pick<Store, 'dispatch' | 'getState'>
  const runner = createTaskRunner({ context: { services: context }, onError: logTaskError })
  const middlewares = [runFunctionActions(context), runner.middleware]
  // Being last, it sees no function actions, and its time covers the reducer and the subscribers
  // but not the other middlewares. The level is checked once, so enabling TRACE later has no
  // effect.
  if (actionLogger.isEnabledFor('TRACE')) middlewares.push(logActions)

  const store = createStore(rootReducer, enhance(applyMiddleware(...middlewares)))
  const dispatch = store.dispatch as Store['dispatch']
  const runSaga: Store['runSaga'] = (task, ...args) =>
    runner.run(function* run() {
      return yield* callInThread(task, ...args)
    })
  const appStore: Store = { ...store, dispatch, runSaga }
  Object.assign(context, { store: appStore, dispatch, getState: store.getState })
  return appStore
}

/**
 * The caller of `dispatch` gets the function's result, such as a promise to await.
 */
const runFunctionActions =
  (context: object): Middleware =>
  () =>
  next =>
  action =>
    typeof action === 'function' ? action(context) : next(action)

const logActions: Middleware = store => next => action => {
  const start = performance.now()
  const result = next(action)
  const duration = (performance.now() - start).toFixed(1)
  actionLogger.trace(`${JSON.stringify(action)} in ${duration} ms`)
  actionLogger.trace(JSON.stringify(store.getState()))
  return result
}

/**
 * A task can throw any value, so it is turned into an error before it is logged and reported.
 */
function logTaskError(thrown: unknown, taskStack: string) {
  const error = toError(thrown)
  sagaLogger.error(`caught unhandled error=${describeError(error)}, stack=${taskStack}`)
  crashReporter.captureException(error)
}

function enhance(middlewares: StoreEnhancer): StoreEnhancer {
  const devTools = globalThis as { __REDUX_DEVTOOLS_EXTENSION_COMPOSE__?: typeof compose }
  const composeEnhancers = Config.DEBUG && devTools.__REDUX_DEVTOOLS_EXTENSION_COMPOSE__
  // Without debug mode or the extension, the left side is false or undefined, and Redux's own
  // `compose` is used.
  return (composeEnhancers || compose)(middlewares) as StoreEnhancer
}
