import { compareTexts } from 'app/core/compareTexts'
import type { User } from '../profile/User'
import type { Vehicle } from '../vehicle/Vehicle'
import { withoutMark } from '../vehicle/VIN'
import type { DVIR } from './DVIR'
import type { DVIRDefect } from './DVIRParts'

type Truck = Pick<Vehicle, 'remoteId' | 'vin'>

/** Returns true if the report has this backend ID or, without a backend ID, this local ID. */
export function matchDVIR(
  dvir: DVIR | null | undefined,
  remoteId: string | null | undefined,
  id: number | null | undefined,
): boolean {
  if (!dvir) return false
  if (remoteId) return dvir.remoteId === remoteId
  return id != null && dvir.id === id
}

/** Returns an empty ID for a driver without a backend account. */
export const getReporterId = ({ remoteId }: Pick<User, 'remoteId'>) => remoteId ?? ''

/** Compares VINs if one of the records is from before the backend knew the truck. */
export function isSameTruck(a: Truck, b: Truck): boolean {
  if (a.remoteId && b.remoteId) return a.remoteId === b.remoteId
  return Boolean(a.vin && b.vin) && withoutMark(a.vin!) === withoutMark(b.vin!)
}

/** Returns true if `remote` is this phone's report, whose upload succeeded without a response. */
export function isUnansweredUpload(dvir: DVIR, remote: DVIR): boolean {
  return (
    !dvir.remoteId &&
    dvir.reportingUserRemoteId === remote.reportingUserRemoteId &&
    dvir.createdAt.epochMilliseconds === remote.createdAt.epochMilliseconds &&
    isSameTruck(dvir.vehicle, remote.vehicle)
  )
}

/** Returns the reports, oldest first. */
export const sortDVIRs = (dvirs: readonly DVIR[]): DVIR[] =>
  dvirs.toSorted((a, b) => Temporal.Instant.compare(a.inspectedAt, b.inspectedAt))

/** Sorts defects by trailer and part. Those of the power unit come first. */
export function sortDefects(defects: readonly DVIRDefect[]): DVIRDefect[] {
  return defects.toSorted(
    (a, b) => compareTexts(a.trailer, b.trailer) || compareTexts(a.unit, b.unit),
  )
}

/** Returns the reports that a list shows, newest first. */
export const limitSelectedDVIRs = (dvirs: readonly DVIR[], limit: number): DVIR[] =>
  sortDVIRs(dvirs).reverse().slice(0, limit)

/** Adds updated reports to a list if they belong there, and removes their older copies. */
export function mergeDVIRs(
  dvirs: readonly DVIR[],
  updated: readonly DVIR[],
  belongs: (dvir: DVIR) => boolean,
): DVIR[] {
  let merged = [...dvirs]
  for (const dvir of updated) {
    const older = merged.find(({ remoteId, id }) => matchDVIR(dvir, remoteId, id))
    merged = merged.filter(entry => entry !== older)
    if (belongs(dvir)) merged.push(dvir)
  }
  return sortDVIRs(merged)
}

/** Replaces older copies of the updated reports in a list, but adds no new reports. */
export function replaceDVIRs(dvirs: readonly DVIR[], updated: readonly DVIR[]): DVIR[] {
  return dvirs.map(
    entry => updated.findLast(dvir => matchDVIR(dvir, entry.remoteId, entry.id)) ?? entry,
  )
}
