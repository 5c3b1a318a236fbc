/*
 * Turns the loosely typed values of a profile into a complete RoadChoice, with a default for
 * whatever is missing or unusable.
 */
import { KmToMiles } from 'app/core/units'
import { RoutingProfile } from 'app/models/ModelRegistry'
import type { RoadChoice } from './roads/RoadChoice'

const { HazmatType, TollRoadUsage } = RoutingProfile

const tollFactors: Readonly<Record<string, number>> = {
  [TollRoadUsage.AlwaysAvoid]: 3,
  [TollRoadUsage.UseIfNecessary]: 1.5,
}

/**
 * Reads the settings of a routing profile that our road network supports. A switch that was never
 * touched is off.
 */
export function readRoadChoice(profile: Readonly<Record<string, unknown>>): RoadChoice {
  const { tollRoadUsage, hazmatType, ferriesDiscouraged, internationalBordersOpen } = profile
  const { governorSpeedLimit, metric } = profile
  const speed = Number(governorSpeedLimit)
  // NaN fails this comparison too, so text or a missing value means no limit, just like 0 or less.
  const limit = speed > 0 ? speed : Number.POSITIVE_INFINITY
  // An unknown toll setting gets the neutral factor 1. A metric limit of 100 becomes about 62 mph,
  // while an infinite one stays infinite.
  return {
    tollFactor: tollFactors[`${tollRoadUsage}`] ?? 1,
    hasHazmat: Boolean(hasValue(hazmatType) && hazmatType !== HazmatType.None),
    bordersOpen: internationalBordersOpen === true,
    ferriesDiscouraged: ferriesDiscouraged === true,
    maxMph: metric ? limit * KmToMiles : limit,
  }
}

/**
 * An unset hazmat type also differs from None, so without this check it would count as hazmat.
 */
const hasValue = (value: unknown) => value !== undefined && value !== null
