import {
  UPDATE_DEVICE_LOCATION,
  UPDATE_ELD_LOCATION,
  UPDATE_MAPPING_LOCATION,
  UPDATE_PHONE_LOCATION,
} from 'app/actions/eld/types'
import { actionChannel, buffers, call, delay, getServices, put, race, take } from 'app/core/tasks'
import type { EldState, LocationChanges } from 'app/reducers/eld'
import type { State } from 'app/types'
import { followGpsLoss, type GpsLoss } from './gpsLoss'
import { LastFix } from './LastFix'
import { isSamePlace } from './positions'

const waitMs = 15_000
/** While the app watches the phone's position, it is updated more often than this. */
const maxPhoneSilenceMs = 60_000

const lostPosition = { latitude: 'X', longitude: 'X', locationDescription: null }

/** Combines the positions of the module, the phone and the navigation into one for the log. */
export function* fuseLocation() {
  const { getState } = yield* getServices()
  const devicePositions = yield* actionChannel(UPDATE_DEVICE_LOCATION, buffers.sliding(1))
  const phonePositions = yield* actionChannel(UPDATE_PHONE_LOCATION, buffers.sliding(1))
  const mapPositions = yield* actionChannel(UPDATE_MAPPING_LOCATION, buffers.sliding(1))
  const lastFix = new LastFix()
  let gpsLoss: GpsLoss | null = null

  while (true) {
    const { device, phone, map } = yield* race({
      device: take(devicePositions),
      phone: take(phonePositions),
      map: take(mapPositions),
      pause: delay(waitMs),
    })
    const { eld, device: link } = getState()
    if ((phone || map) && link.connectedTo && eld.deviceLocation.isCurrent) {
      // The module's position takes priority.
      yield* announce({})
      continue
    }
    if (device) lastFix.readOdometer(device)
    else if (phone && !link.connectedTo) lastFix.forgetOdometer()
    if (device && !device.isCurrent && isKnownToPhone(eld)) continue

    const fix = device?.isCurrent || phone?.latitude ? (device ?? phone) : undefined
    if (fix) {
      lastFix.renew()
      gpsLoss = null
      const position = yield* describePosition(fix.latitude!, fix.longitude!)
      const locationFromPhone = fix === phone
      yield* announce({ ...position, kmSinceLastFix: null, locationFromPhone })
    } else {
      const kmSinceLastFix = lastFix.getDistance() ?? eld.kmSinceLastFix ?? 0
      const locationFromPhone = eld.locationFromPhone && !phone
      const position = lastFix.isUsable(kmSinceLastFix) ? {} : lostPosition
      gpsLoss = yield* followGpsLoss(gpsLoss)
      yield* announce({ ...position, kmSinceLastFix, locationFromPhone })
    }
  }
}

/** Returns true if the phone's position is recent. In the background it is no longer updated. */
const isKnownToPhone = ({ locationFromPhone, phoneLocation }: EldState) =>
  locationFromPhone && Date.now() - phoneLocation.updateTime.epochMilliseconds < maxPhoneSilenceMs

/** Looks up the place only if the position has changed. */
function* describePosition(latitude: number, longitude: number) {
  const { getState, geodb } = yield* getServices()
  const { eld } = getState()
  const isKnown = latitude === eld.latitude && longitude === eld.longitude
  const locationDescription = isKnown
    ? eld.locationDescription
    : yield* call(() => geodb.findGeoLocation(latitude, longitude))
  return { latitude, longitude, locationDescription }
}

function* announce(changes: LocationChanges) {
  const { getState } = yield* getServices()
  const { eld } = getState()
  const place = findPlace(getState())
  const names = Object.keys(changes) as (keyof LocationChanges)[]
  if (!isSamePlace(place, eld) || names.some(name => changes[name] !== eld[name]))
    yield* put({ type: UPDATE_ELD_LOCATION, ...place, ...changes })
}

/** Returns the position at full precision, for maps. */
function findPlace({ device, eld }: State) {
  const { mappingLocation, deviceLocation, phoneLocation } = eld
  const others = [deviceLocation, phoneLocation]
  // Once the module is disconnected, its last position is of little use.
  const sources = [mappingLocation, ...(device.connectedTo ? others : others.reverse())]
  return {
    hrLatitude: sources.map(source => source.hrLatitude).find(Boolean) ?? null,
    hrLongitude: sources.map(source => source.hrLongitude).find(Boolean) ?? null,
  }
}
