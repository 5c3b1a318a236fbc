import { all, call, put, race, rethrowInterrupt, take, takeEvery } from 'app/core/tasks'
import { type ActionType, type ActionWith, actionType, type DispatchAction } from './actionType'

interface Stages<A extends unknown[] = unknown[], R = unknown> {
  readonly TRIGGER: ActionType<{ payload: A }>
  readonly SUCCESS: ActionType<{ payload: R }>
  readonly FAILURE: ActionType<{ payload: unknown }>
  trigger(payload: A): ActionWith<{ payload: A }>
  success(payload: R): ActionWith<{ payload: R }>
  failure(payload: unknown): ActionWith<{ payload: unknown }>
}

interface Context {
  dispatch: DispatchAction
}

/** An operation that a task performs; dispatching a call of it gives a promise of the outcome. */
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
  const SUCCESS = actionType<{ payload: R }>(`${prefix}/SUCCESS`)
  const FAILURE = actionType<{ payload: unknown }>(`${prefix}/FAILURE`)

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
    success: (payload: R) => ({ type: SUCCESS, payload }),
    failure: (payload: unknown) => ({ type: FAILURE, payload }),
  })
  return Object.defineProperty(routine, 'name', { value: prefix })
}

/** Settles the promises of all triggered routines. */
export function* routineWatcherSaga() {
  yield* takeEvery(TRIGGER_ROUTINE, function* answer({ meta, payload }) {
    const { routine, resolve, reject } = meta
    try {
      // The wait begins before the dispatch, so that an answer given during it is not missed.
      const [outcome] = yield* all([
        race({ success: take(routine.SUCCESS), failure: take(routine.FAILURE) }),
        put(routine.trigger(payload)),
      ])
      if (outcome.success) resolve(outcome.success.payload)
      else reject(outcome.failure?.payload)
    } catch (error) {
      reject(error)
    }
  })
}

/** Performs a routine: runs the task for each trigger and answers with its result or its error. */
export function* takeEveryRoutine<A extends unknown[], R, F extends unknown[]>(
  routine: Routine<A, R>,
  task: (...args: [...F, ...A]) => unknown,
  ...fixedArguments: F
) {
  yield* takeEvery(routine.TRIGGER, function* perform({ payload }) {
    try {
      yield* put(routine.success((yield* call(task, ...fixedArguments, ...payload)) as R))
    } catch (error) {
      yield* put(routine.failure(error))
      rethrowInterrupt(error)
    }
  })
}
