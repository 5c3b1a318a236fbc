// Tests give the Bluetooth channel a simulated one instead, with modules around.
export { bluetooth } from './index.web'
