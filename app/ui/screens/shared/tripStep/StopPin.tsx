/*
 * Translates a stop's marker string into a map pin icon and draws it at a size that follows the
 * theme's scale.
 */
import {
  TripPinDispatchIcon,
  TripPinDocumentsIcon,
  TripPinDropoffIcon,
  TripPinGasIcon,
  TripPinHomeIcon,
  TripPinNavIcon,
  TripPinOtherIcon,
  TripPinPickupIcon,
  TripPinRelayOffIcon,
  TripPinRelayOnIcon,
} from 'app/ui/components/Icons'
import { scaleFactor } from 'app/ui/theme'

/**
 * A Map finds only the keys listed here, whereas a plain object would also answer to inherited
 * names such as "constructor".
 */
const pins = new Map([
  ['pickup', TripPinPickupIcon],
  ['dropoff', TripPinDropoffIcon],
  ['fuel', TripPinGasIcon],
  ['dispatch', TripPinDispatchIcon],
  ['home', TripPinHomeIcon],
  ['other', TripPinOtherIcon],
  ['nav', TripPinNavIcon],
  ['relay_on', TripPinRelayOnIcon],
  ['relay_off', TripPinRelayOffIcon],
  ['pretrip', TripPinDocumentsIcon],
])

/** Shows the map's pin for a kind of stop, or nothing if there is none. */
export function StopPin({ marker }: { marker: string | null | undefined }) {
  // A missing marker becomes a key that the map lacks, so it ends like an unknown one.
  const Pin = pins.get(marker ?? '')
  return Pin ? <Pin width={26 * scaleFactor} height={32 * scaleFactor} /> : null
}
