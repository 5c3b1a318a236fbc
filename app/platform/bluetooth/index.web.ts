import type { Bluetooth } from './types'

// Pages can't look for modules around.
export const bluetooth: Bluetooth = {
  listen: onState => onState('Unsupported'),
  scan: () => {},
  stopScan: () => {},
}
