import type { Bluetooth } from './types'

// Web pages can't search for modules.
export const bluetooth: Bluetooth = {
  listen: onState => onState('Unsupported'),
  scan: () => {},
  stopScan: () => {},
}
