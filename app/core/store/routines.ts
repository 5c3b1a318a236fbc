import { all, call, put, race, rethrowInterrupt, take, takeEvery } from 'app/core/tasks'
import type { Action } from './createReducer'

const TRIGGER_ROUTINE = '@@routines@@/TRIGGER_ROUTINE'

interface PayloadAction extends Action {
  payload: unknown
}

/** An operation that a task performs; dispatching a call of it gives a promise of the outcome. */
export interface Routine<A extends unknown[] = unknown[], R = unknown> {
  (...args: A): (context: { dispatch: (action: Action) => unknown }) => Promise<R>
  readonly TRIGGER: string
  readonly SUCCESS: string
  readonly FAILURE: string
  trigger(payload?: unknown): PayloadAction
  success(payload?: R): PayloadAction
  failure(payload?: unknown): PayloadAction
}

interface TriggerRequest extends PayloadAction {
  meta: {
    routine: Routine<never>
    resolve: (value: unknown) => void
    reject: (error: unknown) => void
  }
}

export function createRoutine<A extends unknown[] = [], R = void>(
  prefix: string,
  createPayload: (...args: A) => unknown = (...args) => args,
): Routine<A, R> {
  const makeAction = (type: string) => (payload?: unknown) => ({ type, payload })
  const [TRIGGER, SUCCESS, FAILURE] = ['TRIGGER', 'SUCCESS', 'FAILURE'].map(
    stage => `${prefix}/${stage}`,
  )

  const request =
    (...args: A) =>
    ({ dispatch }: { dispatch: (action: Action) => unknown }) =>
      new Promise<R>((resolve, reject) => {
        const meta = { routine, resolve, reject }
        dispatch({ type: TRIGGER_ROUTINE, payload: createPayload(...args), meta } as Action)
      })
  const routine: Routine<A, R> = Object.assign(request, {
    TRIGGER,
    SUCCESS,
    FAILURE,
    trigger: makeAction(TRIGGER),
    success: makeAction(SUCCESS),
    failure: makeAction(FAILURE),
  })
  return Object.defineProperty(routine, 'name', { value: prefix })
}

/** Settles the promises of all triggered routines. */
export function* routineWatcherSaga() {
  yield* takeEvery(TRIGGER_ROUTINE, function* answer(action) {
    const { meta, payload } = action as TriggerRequest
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
export function* takeEveryRoutine<F extends unknown[]>(
  routine: Routine<never>,
  task: (...args: never[]) => unknown,
  ...fixedArguments: F
) {
  yield* takeEvery(routine.TRIGGER, function* perform({ payload }) {
    try {
      const args = [...fixedArguments, ...(payload as unknown[])]
      yield* put(routine.success((yield* call(task, ...(args as never[]))) as never))
    } catch (error) {
      yield* put(routine.failure(error))
      rethrowInterrupt(error)
    }
  })
}
