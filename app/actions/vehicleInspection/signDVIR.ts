import { withBusyFlag } from 'app/actions/busy'
import type { DVIR } from 'app/models/ModelRegistry'
import { DVIRSignature } from 'app/models/vehicleInspection/DVIRParts'
import { DVIRResolutionType, DVIRStatus } from 'app/models/vehicleInspection/dvirConstants'
import type { AsyncAction } from 'app/types'
import { sendDVIRUpdate } from './sendDVIRUpdate'

interface Signature {
  signatureData: string
  notes: string
}

interface Review extends Signature {
  /** Typed on this driver's phone, because the signer may not have an account. */
  firstName: string | null
  lastName: string | null
  defectsCorrected: boolean
}

/** Signs a report for a mechanic or the carrier's staff, as the signer has seen it. */
export const signDVIRAsMechanic = (dvir: DVIR, { defectsCorrected, ...signature }: Review) =>
  saveChanges(dvir, {
    supportSignature: sign(signature),
    resolution: defectsCorrected
      ? DVIRResolutionType.DEFECTS_CORRECTED
      : DVIRResolutionType.DEFECTS_SAFE,
    status: DVIRStatus.PENDING_FOLLOWUP_REVIEW,
  })

/** Signs a report for the logged-in driver, who takes the truck next. */
export const signDVIRAsFollowupDriver =
  (dvir: DVIR, signature: Signature): AsyncAction<DVIR> =>
  ({ dispatch, getState }) => {
    const { firstName, lastName, remoteId } = getState().user!
    return dispatch(
      saveChanges(dvir, {
        followupUserRemoteId: remoteId,
        followupSignature: sign({ ...signature, firstName, lastName }),
        status: DVIRStatus.RESOLVED,
      }),
    )
  }

const sign = (values: Partial<DVIRSignature>) =>
  new DVIRSignature({ ...values, time: Temporal.Now.instant() })

const saveChanges = (dvir: DVIR, changes: Parameters<DVIR['clone']>[0]) =>
  withBusyFlag('SAVING CHANGES', sendDVIRUpdate(dvir.clone(changes)))
