import { formReducer } from 'app/core/forms'
import type { Action } from 'app/core/store'
import { combineReducers } from 'redux'
import { app } from './app'
import { busyReducer } from './busy'
import { notificationsReducer } from './notifications'

export const rootReducer = combineReducers({
  app,
  busy: busyReducer,
  form: formReducer,
  notifications: notificationsReducer,
})

export type RootAction = Action
