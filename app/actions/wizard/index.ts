import type { WizardName } from 'app/reducers/wizard'
import { ADD_WIZARD, REMOVE_WIZARD } from './types'

export * from './types'

/** Creates fresh state for a flow of screens. `removeWizard` discards it. */
export const addWizard = (name: WizardName) => ({ type: ADD_WIZARD, name })
export const removeWizard = (name: WizardName) => ({ type: REMOVE_WIZARD, name })
