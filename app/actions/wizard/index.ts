import type { WizardName } from 'app/reducers/wizard'

export const ADD_WIZARD = 'ADD_WIZARD'
export const REMOVE_WIZARD = 'REMOVE_WIZARD'

/** Starts a flow of screens with a fresh state of its own. */
export const addWizard = (name: WizardName) => ({ type: ADD_WIZARD, name })
export const removeWizard = (name: WizardName) => ({ type: REMOVE_WIZARD, name })
