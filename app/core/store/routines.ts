import { all, type Body, put, rethrowInterrupt, take, takeEvery } from 'app/core/tasks'
import {
  type ActionType,
  type ActionWith,
  actionType,
  type DispatchAction,
  isOfType,
} from './actionType'
import type { Action } from './createReducer'

interface Stages<A extends unknown[] = unknown[], R = unknown> {
  readonly TRIGGER: ActionType<{ payload: A }>
  readonly SUCCESS: ActionType<Answer<R>>
  readonly FAILURE: ActionType<Answer<unknown>>
  trigger(payload: A): ActionWith<{ payload: A }>
  success(payload: R, trigger?: Action): ActionWith<Answer<R>>
  failure(payload: unknown, trigger?: Action): ActionWith<Answer<unknown>>
}

interface Answer<T> {
  payload: T
  /**
   * The call that this action answers. If missing, the action answers all calls that are waiting.
   */
  trigger?: Action
}

interface Context {
  dispatch: DispatchAction
}

/** An operation that a task performs. Dispatching a call returns a promise for its result. */
export interface Routine<A extends unknown[] = unknown[], R = unknown> extends Stages<A, R> {
  (...args: A): (context: Context) => Promise<R>
}

interface TriggerRequest {
  payload: unknown[]
  meta: {
    routine: Stages
    resolve(value: unknown): void
    reject(error: unknown): void
  }
}

const TRIGGER_ROUTINE = actionType<TriggerRequest>('@@routines@@/TRIGGER_ROUTINE')

export function createRoutine<A extends unknown[] = [], R = void>(prefix: string): Routine<A, R> {
  const TRIGGER = actionType<{ payload: A }>(`${prefix}/TRIGGER`)
  const SUCCESS = actionType<Answer<R>>(`${prefix}/SUCCESS`)
  const FAILURE = actionType<Answer<unknown>>(`${prefix}/FAILURE`)

  const request =
    (...payload: A) =>
    ({ dispatch }: Context) =>
      new Promise<R>((resolve, reject) => {
        const meta = { routine, resolve, reject }
        dispatch({ type: TRIGGER_ROUTINE, payload, meta })
      })
  const routine: Routine<A, R> = Object.assign(request, {
    TRIGGER,
    SUCCESS,
    FAILURE,
    trigger: (payload: A) => ({ type: TRIGGER, payload }),
    success: (payload: R, trigger?: Action) => ({ type: SUCCESS, payload, trigger }),
    failure: (payload: unknown, trigger?: Action) => ({ type: FAILURE, payload, trigger }),
  })
  return Object.defineProperty(routine, 'name', { value: prefix })
}

/** Settles the promises of all triggered routines. */
export function* routineWatcherSaga() {
  yield* takeEvery(TRIGGER_ROUTINE, function* answer({ meta, payload }) {
    const { routine, resolve, reject } = meta
    const trigger = routine.trigger(payload)
    const isAnswer = (action: Action): action is ActionWith<Answer<unknown>> =>
      (isOfType(action, routine.SUCCESS) || isOfType(action, routine.FAILURE)) &&
      (action.trigger ?? trigger) === trigger
    try {
      // Start waiting before the dispatch, so that an immediate answer isn't missed.
      const [answer] = yield* all([take(isAnswer), put(trigger)])
      if (answer.type === routine.SUCCESS) resolve(answer.payload)
      else reject(answer.payload)
    } catch (error) {
      reject(error)
    }
  })
}

/** Performs a routine. Runs the task for each trigger, and answers with its result or error. */
export function* takeEveryRoutine<A extends unknown[], R, F extends unknown[]>(
  routine: Routine<A, R>,
  task: (...args: [...F, ...A]) => Body<R>,
  ...fixedArguments: F
) {
  yield* takeEvery(routine.TRIGGER, function* perform(trigger) {
    try {
      const result = yield* task(...fixedArguments, ...trigger.payload)
      yield* put(routine.success(result, trigger))
    } catch (error) {
      yield* put(routine.failure(error, trigger))
      rethrowInterrupt(error)
    }
  })
}
