import { put, take } from 'app/core/tasks'
import type { Dispatch } from 'app/types'
import { createTestRunner } from 'simulation/testing/taskRunner'
import { expect, test } from 'vitest'
import { actionType, createReducer, on } from '.'

const PARKED = actionType<{ minutes: number }>('truck/PARKED')

const parkedReducer = createReducer<number>(
  [on(PARKED, (total, { minutes }) => total + minutes)],
  0,
)

test('a task and a reducer get the fields of an action', async () => {
  const { run } = createTestRunner()
  const taken = run(function* () {
    return yield* take(PARKED)
  })
  run(function* () {
    yield* put({ type: PARKED, minutes: 30 })
  })
  const action = await taken.done
  expect(action?.minutes).toBe(30)
  expect(parkedReducer(5, action!)).toBe(35)
})

// Never run: the type check fails at each line below that the compiler would let pass.
const _refused = {
  dispatch(dispatch: Dispatch) {
    // @ts-expect-error: misspelt type
    dispatch({ type: 'truck/PARKT', minutes: 30 })
    // @ts-expect-error: misspelt field
    dispatch({ type: PARKED, minuts: 30 })
    // @ts-expect-error: missing field
    dispatch({ type: PARKED })
    // @ts-expect-error: wrong type of a field
    dispatch({ type: PARKED, minutes: '30' })
  },

  *put() {
    // @ts-expect-error: misspelt type
    yield* put({ type: 'truck/PARKT', minutes: 30 })
    // @ts-expect-error: misspelt field
    yield* put({ type: PARKED, minuts: 30 })
    // @ts-expect-error: missing field
    yield* put({ type: PARKED })
    // @ts-expect-error: wrong type of a field
    yield* put({ type: PARKED, minutes: '30' })
  },

  *take() {
    // @ts-expect-error: misspelt type
    yield* take('truck/PARKT')
    const action = yield* take(PARKED)
    // @ts-expect-error: misspelt field
    action.minuts
    // @ts-expect-error: wrong type of a field
    action.minutes.trim()
  },

  reducer: () =>
    createReducer<number>(
      [
        // @ts-expect-error: misspelt type
        on('truck/PARKT', total => total),
        // @ts-expect-error: misspelt field
        on(PARKED, (total, { minuts }) => total + minuts),
        // @ts-expect-error: wrong type of a field
        on(PARKED, (_, { minutes }) => minutes.length),
      ],
      0,
    ),
}
