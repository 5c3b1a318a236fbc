// Tests replace this with simulated Bluetooth and modules.
export { bluetooth } from './index.web'
