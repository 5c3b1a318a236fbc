/*
 * Tests the busy flags with the real reducer and a minimal context instead of a whole app. Setting
 * a flag returns a token, and clearing needs that token, so overlapping work can finish in any
 * order.
 */
import { busyReducer } from 'app/reducers/busy'
import type { ActionContext, Dispatch } from 'app/types'
import { expect, test } from 'vitest'
import { clearBusyFlag, setBusyFlag, withBusyFlag } from '.'

function createContext() {
  let busy = busyReducer(undefined, { type: '' })
  const context = { getState: () => ({ busy }) } as ActionContext
  // Functions get this same context, so actions that they dispatch in turn reach the same state.
  // Plain actions go through the reducer.
  context.dispatch = ((action: unknown) => {
    if (typeof action === 'function') return action(context)
    busy = busyReducer(busy, action as { type: string })
    return action
  }) as Dispatch
  return { dispatch: context.dispatch, getBusy: () => busy }
}

test('busy flags are cleared one by one, in any order', () => {
  const { dispatch, getBusy } = createContext()
  const first = dispatch(setBusyFlag('SYNCING'))
  const action = () => {}
  const second = dispatch(setBusyFlag('LOGGING OUT', action))
  dispatch(clearBusyFlag(first))
  expect(getBusy()).toMatchObject({ isBusy: true, reasons: ['LOGGING OUT'], tokens: [second] })
  expect(getBusy().cancellation).toEqual({ token: second, action })
  // A token works only once, so clearing it again throws instead of removing another flag.
  expect(() => dispatch(clearBusyFlag(first))).toThrow('busy token 1 could not be found')
  dispatch(clearBusyFlag(second))
  expect(getBusy()).toMatchObject({ isBusy: false, reasons: [], tokens: [], cancellation: null })
})

test('a failing action throws to its caller and leaves no busy flag', async () => {
  const { dispatch, getBusy } = createContext()
  const fail = async () => {
    // The flag must already be set while the action runs.
    expect(getBusy().reasons).toEqual(['SAVING'])
    throw new Error('disk full')
  }
  await expect(dispatch(withBusyFlag('SAVING', fail))).rejects.toThrow('disk full')
  expect(getBusy().isBusy).toBe(false)
})
