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
  /** As typed on this driver's phone: the signer may have no account. */
  firstName: string | null
  lastName: string | null
  defectsCorrected: boolean
}

/** Signs a report as the signer has seen it, for a mechanic or the carrier's staff. */
export const signDVIRAsMechanic = (dvir: DVIR, { defectsCorrected, ...signature }: Review) =>
  saveChanges(dvir, {
    supportSignature: sign(signature),
    resolution: defectsCorrected
      ? DVIRResolutionType.DEFECTS_CORRECTED
      : DVIRResolutionType.DEFECTS_SAFE,
    status: DVIRStatus.PENDING_FOLLOWUP_REVIEW,
  })

/** The same for the driver who is logged in and takes the truck next. */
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
