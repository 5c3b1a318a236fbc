export { timers } from './index.native'
