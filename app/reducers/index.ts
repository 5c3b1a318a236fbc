import type { Action } from 'app/core/store'
import { combineReducers } from 'redux'
import { app } from './app'

export const rootReducer = combineReducers({ app })

export type RootAction = Action
