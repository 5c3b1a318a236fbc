import type { DVIR } from './DVIR'
import type { DVIRDefect, DVIRTrailer } from './DVIRParts'
import { DVIRDefectType, DVIRStatus } from './dvirConstants'
import { isSameTruck, sortDefects, sortDVIRs } from './dvirLists'
import type { WorkingDVIR } from './workingDVIR'

interface EarlierDVIRs {
  userDVIRs: readonly DVIR[]
  vehicleDVIRs: readonly DVIR[]
}

/**
 * Returns the trailers of the truck's previous inspection, and the defects that are still open. If
 * this was already done for the same truck, only adds defects that were reported since then. What
 * the driver has entered or removed stays that way.
 */
export function carryOver(working: WorkingDVIR, earlier: EarlierDVIRs) {
  const { vehicle, carriedOver } = working
  if (!vehicle) return { trailers: [], defects: [], carriedOver: undefined }
  const ofTruck = earlier.vehicleDVIRs.filter(dvir => isSameTruck(dvir.vehicle, vehicle))
  const known = carriedOver && isSameTruck(carriedOver.vehicle, vehicle) ? carriedOver : null
  const trailers = (known ? working.trailers : findLastTrailers(ofTruck, working)) ?? []
  const defects = (known && working.defects) ?? []
  const open = [
    ...findOpenDefects(ofTruck, ({ type }) => type === DVIRDefectType.Tractor),
    ...trailers.flatMap(trailer => findOpenTrailerDefects(trailer, earlier)),
  ]
  const added = open.filter(
    defect =>
      !known?.defectIds.includes(defect.uuid) && !defects.some(other => isSamePart(other, defect)),
  )
  const reported = [...earlier.userDVIRs, ...earlier.vehicleDVIRs].flatMap(dvir => dvir.defects)
  return {
    trailers,
    defects: sortDefects([...defects, ...added]),
    carriedOver: { vehicle, defectIds: reported.map(({ uuid }) => uuid) },
  }
}

/** Returns the open defects of a trailer, whichever truck it was inspected with. */
export function findOpenTrailerDefects(
  { unitNumber }: DVIRTrailer,
  { userDVIRs, vehicleDVIRs }: EarlierDVIRs,
): DVIRDefect[] {
  return findOpenDefects([...userDVIRs, ...vehicleDVIRs], ({ trailer }) => trailer === unitNumber)
}

/** Compares trailer and label, because trucks and trailers have parts with the same label. */
export const isSamePart = (a: DVIRDefect, b: DVIRDefect) =>
  a.trailer === b.trailer && a.unit === b.unit

function findLastTrailers(ofTruck: readonly DVIR[], { inspectedAt }: WorkingDVIR) {
  const isEarlier = (dvir: DVIR) =>
    inspectedAt && Temporal.Instant.compare(dvir.inspectedAt, inspectedAt) < 0
  return sortDVIRs(ofTruck).findLast(isEarlier)?.trailers
}

/**
 * Returns the defects that no review has settled, with their latest remarks. If a part has several,
 * only the one that was reported last counts. New remarks after a review open the defect again,
 * because they haven't been reviewed yet.
 */
function findOpenDefects(dvirs: readonly DVIR[], isMeant: (defect: DVIRDefect) => boolean) {
  const sightings = new Map<unknown, { defect: DVIRDefect; lastSeen: number; isOpen: boolean }>()
  for (const { defects, inspectedAt, status } of sortDVIRs(dvirs)) {
    for (const defect of defects.filter(isMeant)) {
      const key = defect.uuid ?? defect
      const earlier = sightings.get(key)
      const isSettled = earlier && !earlier.isOpen && earlier.defect.notes === defect.notes
      sightings.set(key, {
        defect: earlier?.defect.clone({ notes: defect.notes }) ?? defect,
        lastSeen: inspectedAt.epochMilliseconds,
        isOpen: status === DVIRStatus.PENDING_SUPPORT_REVIEW && !isSettled,
      })
    }
  }
  const open = [...sightings.values()].filter(({ isOpen }) => isOpen)
  const latestFirst = open.toSorted((a, b) => b.lastSeen - a.lastSeen).map(({ defect }) => defect)
  return latestFirst.filter(
    (defect, index) => latestFirst.findIndex(({ unit }) => unit === defect.unit) === index,
  )
}
