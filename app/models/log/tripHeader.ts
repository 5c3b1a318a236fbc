import type { CoDriver } from './DailyLogParts'

/** The values that the driver enters for a log's header. */
export interface TripHeader {
  shippingInfo: string
  /** The trailer numbers. Empty if the truck pulls no trailer. */
  trailers: readonly string[]
  coDriver: CoDriver | null
}

interface CurrentHeader {
  shippingInfo: string
  trailerInfo: string | null
  coDriver: CoDriver | null
}

/**
 * Returns the trailer numbers. If the driver hasn't entered any yet, there is one trailer without a
 * number.
 */
export const splitTrailers = (trailerInfo: string | null): readonly string[] =>
  trailerInfo === null ? [] : trailerInfo.trim().split(/\s+/)

export const joinTrailers = (trailers: readonly string[]) =>
  trailers.length === 0 ? null : trailers.join(' ')

/** Returns the values that differ from those in the log, by their paths. */
export function findHeaderChanges(
  log: CurrentHeader,
  { shippingInfo, trailers, coDriver }: TripHeader,
): Readonly<Record<string, unknown>> {
  const trailerInfo = joinTrailers(trailers)
  return {
    ...(shippingInfo !== log.shippingInfo && { shippingInfo }),
    ...(trailerInfo !== joinTrailers(splitTrailers(log.trailerInfo)) && { trailerInfo }),
    ...findCoDriverChanges(log.coDriver, coDriver),
  }
}

/** Returns the values of the chosen co-driver that differ from those in the log, by their paths. */
export function findCoDriverChanges(
  current: CoDriver | null,
  chosen: CoDriver | null,
): Readonly<Record<string, unknown>> {
  if (!chosen) return current ? { coDriver: null } : {}
  const names = ['remoteId', 'firstName', 'lastName', 'email'] as const
  return Object.fromEntries(
    names
      .filter(name => !current || chosen[name] !== current[name])
      .map(name => [`coDriver.${name}`, chosen[name]]),
  )
}
