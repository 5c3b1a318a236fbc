/*
 * Keeps the state of several flows of screens under one reducer. ADD_WIZARD lists a flow as active
 * and gives it a fresh state, and REMOVE_WIZARD takes it off the list and resets it. Other actions
 * reach the flows through `forwardingReducer`, which calls the reducer of each active flow on its
 * own part of the state.
 */
import { ADD_WIZARD, REMOVE_WIZARD } from 'app/actions/wizard/types'
import { type Action, createReducer, on } from 'app/core/store'
import { carrierSelectionWizardReducer } from './carrierSelection'
import { coDriverInformationWizardReducer } from './coDriverInformation'
import { connectEldWizardReducer } from './connectEld'
import { dotInspectionWizardReducer } from './dotInspection'
import { onboardingWizardReducer } from './onboarding'
import { reviewLogWizardReducer } from './reviewLog'
import { signatureWizardReducer } from './signature'
import { vehicleInspectionWizardReducer } from './vehicleInspection'
import { vehicleSearchWizardReducer } from './vehicleSearch'

/**
 * The keys serve as the flow names in actions and as the keys of the state, so `_active` can't be
 * a flow name.
 */
const wizards = {
  onboarding: onboardingWizardReducer,
  carrierSelection: carrierSelectionWizardReducer,
  coDriverInformation: coDriverInformationWizardReducer,
  connectEld: connectEldWizardReducer,
  signature: signatureWizardReducer,
  reviewLog: reviewLogWizardReducer,
  dotInspection: dotInspectionWizardReducer,
  vehicleInspection: vehicleInspectionWizardReducer,
  vehicleSearch: vehicleSearchWizardReducer,
}

export type WizardName = keyof typeof wizards

/** The state of each flow of screens that has been opened since the start. */
export type WizardState = Readonly<
  { [Name in WizardName]?: ReturnType<(typeof wizards)[Name]> } & {
    /** The flows whose screens are mounted. Only these receive actions. */
    _active: readonly WizardName[]
  }
>

export const wizardReducer = createReducer<WizardState>(
  [
    on(ADD_WIZARD, (state, { name }) => ({
      ...state,
      _active: [...state._active, name],
      [name]: getInitialState(name),
    })),
    on(REMOVE_WIZARD, (state, { name }) => ({
      ...state,
      _active: state._active.filter(active => active !== name),
      [name]: getInitialState(name),
    })),
  ],
  { _active: [] },
)

// The state is threaded through the flows, so each change builds on the previous one. A flow that
// is listed twice receives the action twice.
wizardReducer.forwardingReducer = (state, action) =>
  state._active.reduce((wizard, name) => forward(wizard, name, action), state)

function forward(state: WizardState, name: WizardName, action: Action): WizardState {
  // The cast is needed because the compiler can't match the state of a flow with its reducer when
  // `name` is a union.
  const reducer = wizards[name] as (sub: unknown, action: Action) => unknown
  const next = reducer(state[name], action)
  // Keeps the same object if the flow ignored the action, so that comparisons by reference see no
  // change.
  return next === state[name] ? state : { ...state, [name]: next }
}

/**
 * An undefined state makes the reducer fall back to its initial one. The type must be one that no
 * flow handles.
 */
const getInitialState = (name: WizardName) => wizards[name](undefined, { type: '@@wizard/INIT' })
