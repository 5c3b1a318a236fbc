/*
 * Declares the actions that add and remove a wizard's state by its name.
 */
import { actionType } from 'app/core/store'
import type { WizardName } from 'app/reducers/wizard'

export const ADD_WIZARD = actionType<{ name: WizardName }>('ADD_WIZARD')
export const REMOVE_WIZARD = actionType<{ name: WizardName }>('REMOVE_WIZARD')
