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
 * Gives an inspection the trailers of the truck's last one, and what is still broken. To a driver
 * who comes back with the same truck it only adds defects that were reported since: what he has
 * entered or removed stays so.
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

/** Whichever truck the trailer was inspected with. */
export function findOpenTrailerDefects(
  { unitNumber }: DVIRTrailer,
  { userDVIRs, vehicleDVIRs }: EarlierDVIRs,
): DVIRDefect[] {
  return findOpenDefects([...userDVIRs, ...vehicleDVIRs], ({ trailer }) => trailer === unitNumber)
}

/** A label alone doesn't tell the part: trucks and trailers share some. */
export const isSamePart = (a: DVIRDefect, b: DVIRDefect) =>
  a.trailer === b.trailer && a.unit === b.unit

function findLastTrailers(ofTruck: readonly DVIR[], { inspectedAt }: WorkingDVIR) {
  const isEarlier = (dvir: DVIR) =>
    inspectedAt && Temporal.Instant.compare(dvir.inspectedAt, inspectedAt) < 0
  return sortDVIRs(ofTruck).findLast(isEarlier)?.trailers
}

/**
 * What no review has settled, with its latest remarks; of each part only the defect reported last.
 * Other remarks than those reviewed open a defect again: nobody has looked at that yet.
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
