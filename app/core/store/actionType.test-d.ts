import { CHANGE_FORM } from 'app/core/forms/formState'
import { put, take, takeEvery } from 'app/core/tasks'
import type { Dispatch } from 'app/types'
import { actionType, createReducer, createRoutine, on } from '.'

// Mistakes that must not compile. Nothing here runs: the type check reports each mistake that
// compiles.

const PARKED = actionType<{ minutes: number; place?: string }>('truck/PARKED')
const parkRoutine = createRoutine<[minutes: number], string>('truck/PARK_ROUTINE')

declare const dispatch: Dispatch

// @ts-expect-error: the type is misspelled
dispatch({ type: 'truck/PARKT', minutes: 30 })
// @ts-expect-error: the field is misspelled
dispatch({ type: PARKED, minuts: 30 })
// @ts-expect-error: the optional field is misspelled
dispatch({ type: PARKED, minutes: 30, plase: 'Reno' })
// @ts-expect-error: the field is missing
dispatch({ type: PARKED })
// @ts-expect-error: the field has another type
dispatch({ type: PARKED, minutes: '30' })
// @ts-expect-error: the field has another type
dispatch({ type: CHANGE_FORM, form: 'login', instance: '1', changes: {} })

const park = (minuts: number) => ({ type: PARKED, minuts })
// @ts-expect-error: the creator has misspelled the field
dispatch(park(30))

export function* watchParking() {
  // @ts-expect-error: the type is misspelled
  yield* put({ type: 'truck/PARKT', minutes: 30 })
  // @ts-expect-error: the field is misspelled
  yield* put({ type: PARKED, minuts: 30 })
  // @ts-expect-error: the field is missing
  yield* put({ type: PARKED })
  // @ts-expect-error: the field has another type
  yield* put({ type: PARKED, minutes: '30' })
  // @ts-expect-error: the result has another type
  yield* put(parkRoutine.success(30))

  // @ts-expect-error: the type is misspelled
  yield* take('truck/PARKT')
  // @ts-expect-error: the field is misspelled
  const { minuts } = yield* take(PARKED)
  // @ts-expect-error: the field has another type
  const minutes: string = (yield* take(PARKED)).minutes
  // @ts-expect-error: the argument has another type
  const [parked]: [string] = (yield* take(parkRoutine.TRIGGER)).payload
  // @ts-expect-error: the field is misspelled
  yield* takeEvery(PARKED, action => action.minuts)

  return { minuts, minutes, parked }
}

export const parkedReducer = createReducer<number>(
  [
    // @ts-expect-error: the type is misspelled
    on('truck/PARKT', total => total),
    // @ts-expect-error: the field is misspelled
    on(PARKED, (total, { minuts }) => total + minuts),
    // @ts-expect-error: the field has another type
    on(PARKED, (_, { place }) => place),
  ],
  0,
)
