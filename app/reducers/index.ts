/*
 * Combines the reducers into the one state tree of the app. An action goes to all of them, and
 * each one sees and returns only its own slice, so a reducer here can't read another's fields.
 * Code that needs several slices takes the whole state, as `hasUnreadMessages` does.
 */
import { formReducer } from 'app/core/forms'
import { combineReducers } from 'redux'
import { appReducer } from './app'
import { busyReducer } from './busy'
import { carrierReducer } from './carrier'
import { changeRequestsReducer } from './changeRequests'
import { dailyLogsReducer } from './dailyLogs'
import { debugReducer } from './debug'
import { deviceReducer } from './device'
import { documentsReducer } from './documents'
import { eldReducer } from './eld'
import { fmcsaTransferReducer } from './fmcsaTransfer'
import { hosReducer } from './hos'
import { mappingReducer } from './mapping'
import { messagesReducer } from './messages'
import { navReducer } from './nav'
import { notificationsReducer } from './notifications'
import { permissionsReducer } from './permissions'
import { syncReducer } from './sync'
import { tripWorkflowReducer } from './tripWorkflow'
import { userReducer } from './user'
import { vehicleReducer } from './vehicle'
import { violationsReducer } from './violations'
import { wizardReducer } from './wizard'

/**
 * The keys are the names under which the slices are read, so renaming one breaks its readers. A
 * slice may be null, as `fmcsaTransfer` is at first, but `combineReducers` throws if a reducer
 * returns undefined.
 */
export const rootReducer = combineReducers({
  app: appReducer,
  nav: navReducer,
  carrier: carrierReducer,
  busy: busyReducer,
  debug: debugReducer,
  eld: eldReducer,
  fmcsaTransfer: fmcsaTransferReducer,
  hos: hosReducer,
  form: formReducer,
  changeRequests: changeRequestsReducer,
  dailyLogs: dailyLogsReducer,
  device: deviceReducer,
  documents: documentsReducer,
  mapping: mappingReducer,
  messages: messagesReducer,
  notifications: notificationsReducer,
  permissions: permissionsReducer,
  sync: syncReducer,
  tripWorkflow: tripWorkflowReducer,
  user: userReducer,
  vehicle: vehicleReducer,
  violations: violationsReducer,
  wizard: wizardReducer,
})
