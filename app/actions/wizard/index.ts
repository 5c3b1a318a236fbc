import type { WizardName } from 'app/reducers/wizard'
import { ADD_WIZARD, REMOVE_WIZARD } from './types'

export * from './types'

/** Starts a flow of screens with a fresh state of its own. */
export const addWizard = (name: WizardName) => ({ type: ADD_WIZARD, name })
export const removeWizard = (name: WizardName) => ({ type: REMOVE_WIZARD, name })
