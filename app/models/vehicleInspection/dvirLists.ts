import { compareTexts } from 'app/core/compareTexts'
import type { User } from '../profile/User'
import type { Vehicle } from '../vehicle/Vehicle'
import { withoutMark } from '../vehicle/VIN'
import type { DVIR } from './DVIR'
import type { DVIRDefect } from './DVIRParts'

type Truck = Pick<Vehicle, 'remoteId' | 'vin'>

/** A back-end id decides alone, even if the report has none. */
export function matchDVIR(
  dvir: DVIR | null | undefined,
  remoteId: string | null | undefined,
  id: number | null | undefined,
): boolean {
  if (!dvir) return false
  if (remoteId) return dvir.remoteId === remoteId
  return id != null && dvir.id === id
}

/** A driver without a back-end account reports under an empty id. */
export const getReporterId = ({ remoteId }: Pick<User, 'remoteId'>) => remoteId ?? ''

/** Also knows a truck again that the back-end didn't know at the time of one of the two records. */
export function isSameTruck(a: Truck, b: Truck): boolean {
  if (a.remoteId && b.remoteId) return a.remoteId === b.remoteId
  return Boolean(a.vin && b.vin) && withoutMark(a.vin!) === withoutMark(b.vin!)
}

/** Whether the back-end's report is one of this phone's that it isn't known to have got. */
export function isUnansweredUpload(dvir: DVIR, remote: DVIR): boolean {
  return (
    !dvir.remoteId &&
    dvir.reportingUserRemoteId === remote.reportingUserRemoteId &&
    dvir.createdAt.epochMilliseconds === remote.createdAt.epochMilliseconds &&
    isSameTruck(dvir.vehicle, remote.vehicle)
  )
}

/** Oldest first. */
export const sortDVIRs = (dvirs: readonly DVIR[]): DVIR[] =>
  dvirs.toSorted((a, b) => Temporal.Instant.compare(a.inspectedAt, b.inspectedAt))

/** Those of the power unit come first. */
export function sortDefects(defects: readonly DVIRDefect[]): DVIRDefect[] {
  return defects.toSorted(
    (a, b) => compareTexts(a.trailer, b.trailer) || compareTexts(a.unit, b.unit),
  )
}

/** The reports that a list shows, newest first. */
export const limitSelectedDVIRs = (dvirs: readonly DVIR[], limit: number): DVIR[] =>
  sortDVIRs(dvirs).reverse().slice(0, limit)

/** Puts changed and new reports into a list: in the place of their older copies, if they belong there. */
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

/** The same for a list that takes in nothing new. */
export function replaceDVIRs(dvirs: readonly DVIR[], updated: readonly DVIR[]): DVIR[] {
  return dvirs.map(
    entry => updated.findLast(dvir => matchDVIR(dvir, entry.remoteId, entry.id)) ?? entry,
  )
}
