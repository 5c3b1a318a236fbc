import { Central } from 'simulation/truck/Central'
import type { Bluetooth } from './types'

// Nothing is around: who needs modules gives the Bluetooth channel a central of its own.
export const bluetooth: Bluetooth = new Central()
