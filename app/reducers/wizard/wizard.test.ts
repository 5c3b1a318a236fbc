/*
 * Checks how flows are opened, reset and closed, using the signature flow as the example. Each
 * case folds its actions over the initial state, then compares the active list and the stored
 * signature.
 */
import { addWizard, removeWizard } from 'app/actions/wizard'
import { expect, test } from 'vitest'
import { type WizardState, wizardReducer } from '.'

/**
 * No handler knows the empty type, so this yields the initial state.
 */
const initial = wizardReducer(undefined, { type: '' })
const sign = { type: 'SET_SIGNATURE', signature: 'data:' }
const reduce = (actions: { type: string }[]) => actions.reduce<WizardState>(wizardReducer, initial)

// The last column tells a flow that was never opened, which is undefined, from one that was reset,
// whose signature is null.
test.each([
  ['unopened flows have no state', [sign], [], undefined],
  ['an open flow receives actions', [addWizard('signature'), sign], ['signature'], 'data:'],
  [
    'opening a flow again resets it',
    [addWizard('signature'), sign, addWizard('signature')],
    ['signature', 'signature'],
    null,
  ],
  [
    'one removal ends a flow that was opened twice',
    [addWizard('signature'), addWizard('signature'), removeWizard('signature'), sign],
    [],
    null,
  ],
  [
    'flows are independent',
    [addWizard('signature'), addWizard('connectEld'), sign, removeWizard('connectEld')],
    ['signature'],
    'data:',
  ],
])('%s', (_, actions, active, signature) => {
  const state = reduce(actions)
  expect(state._active).toEqual(active)
  expect(state.signature?.signature).toBe(signature)
})

test('an action that concerns no flow returns the same state', () => {
  const state = reduce([addWizard('signature'), addWizard('vehicleSearch')])
  // `toBe` compares references, so an equal copy would fail.
  expect(wizardReducer(state, { type: 'app/SET_ONLINE_FLAG' })).toBe(state)
})
