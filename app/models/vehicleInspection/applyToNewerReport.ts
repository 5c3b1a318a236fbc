import { deepEqual } from 'app/core/deepEqual'
import type { DVIR } from './DVIR'
import type { DVIRSignature } from './DVIRParts'
import { DVIRStatus } from './dvirConstants'
import { sortDefects } from './dvirLists'

/**
 * Applies a change to a newer copy of the report. Returns null if that isn't possible: a signature
 * only covers the defects that the signer saw, and a reviewed report can't be edited.
 */
export function applyToNewerReport(change: DVIR, newer: DVIR): DVIR | null {
  const waitsFor = (status: string) => newer.status === status
  const { remoteId, version } = newer
  if (change.lastStep === 'edit') {
    return waitsFor(DVIRStatus.PENDING_SUPPORT_REVIEW) ? change.clone({ remoteId, version }) : null
  }
  if (!deepEqual(identifyDefects(change), identifyDefects(newer))) return null
  if (change.lastStep === 'mechanic_review') {
    const { resolution, status, supportSignature } = change
    return waitsFor(DVIRStatus.PENDING_SUPPORT_REVIEW)
      ? newer.clone({ resolution, status, supportSignature })
      : null
  }
  const { followupSignature, followupUserRemoteId, status } = change
  return waitsFor(DVIRStatus.PENDING_FOLLOWUP_REVIEW)
    ? newer.clone({ followupSignature, followupUserRemoteId, status })
    : null
}

/** Returns true if the change has already reached the report, and only the response was lost. */
export function includesChange(dvir: DVIR, change: DVIR): boolean {
  if (change.lastStep === 'edit') {
    return (
      dvir.lastStep === 'edit' && deepEqual(describeInspection(dvir), describeInspection(change))
    )
  }
  if (change.lastStep === 'mechanic_review') {
    const isSame = isSameSignature(dvir.supportSignature, change.supportSignature)
    return isSame && dvir.resolution === change.resolution
  }
  return isSameSignature(dvir.followupSignature, change.followupSignature)
}

const identifyDefects = ({ defects }: DVIR) =>
  sortDefects(defects).map(({ uuid, trailer, unit, notes }) => [uuid, trailer, unit, notes])

/** Leaves out what differs in each attempt: the time of signing, and the IDs of new defects. */
const describeInspection = (dvir: DVIR) => [
  dvir.inspectedAt.epochMilliseconds,
  dvir.locationDescription,
  dvir.vehicle.odometer,
  dvir.trailers.map(({ unitNumber }) => unitNumber),
  sortDefects(dvir.defects).map(({ trailer, unit, notes }) => [trailer, unit, notes]),
  describeSignature(dvir.reportingSignature),
]

const isSameSignature = (a: DVIRSignature | null, b: DVIRSignature | null) =>
  a !== null && b !== null && deepEqual(describeSignature(a), describeSignature(b))

const describeSignature = ({ firstName, lastName, notes, signatureData }: DVIRSignature) => [
  firstName,
  lastName,
  notes,
  signatureData,
]
