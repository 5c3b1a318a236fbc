import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { DVIR } from 'app/models/ModelRegistry'
import { applyToNewerReport, includesChange } from 'app/models/vehicleInspection/applyToNewerReport'
import { getAccessToken } from 'app/reducers/user'
import { getDVIRById, saveDVIR, updateCopyOfDVIR } from 'app/services/localStorage/dvirs'
import type { AsyncAction } from 'app/types'
import { updateDVIRLists } from './lists'
import { fetchDVIR, uploadDVIR } from './uploadDVIR'

const logger = getLogger('app.actions.vehicleInspection')

const maxTries = 3

/**
 * Sends a changed report. If the backend has a newer version, the change is applied to that one, or
 * refused if it no longer fits. The change is only stored after the backend has accepted it, unless
 * the driver has no account and keeps all reports on the phone.
 */
export const sendDVIRUpdate =
  (changed: DVIR): AsyncAction<DVIR> =>
  async context => {
    const { backend, db, dispatch, getState } = context
    const save = (dvir: DVIR) => db.dispatch(updateCopyOfDVIR(dvir))
    const show = (dvir: DVIR) => dispatch(updateDVIRLists([dvir]))

    if (getState().user?.isELogging) {
      const saved = await db.dispatch(saveDVIR(changed))
      show(saved)
      return saved
    }

    const stored = changed.id === null ? null : await db.dispatch(getDVIRById(changed.id))
    // The next sync uploads the stored report with this change, so no connection is needed now.
    if (stored && !stored.remoteId && includesChange(stored, changed)) return stored

    let change = changed
    // Reports by other drivers may only be known from a list, without being stored.
    let latest = changed.id === null ? null : await dispatch(uploadDVIR(changed.id))
    for (let tries = 1; ; tries++) {
      if (latest && (latest.version ?? 0) > (change.version ?? 0)) {
        if (includesChange(latest, changed)) {
          show(latest)
          return latest
        }
        const merged = applyToNewerReport(change, latest)
        if (!merged) {
          show(latest)
          throw new Error(
            'Unresolvable conflicts have been detected while saving changes to the DVIR. Please cancel your changes, go back, and try again with the updated copy of the DVIR.',
          )
        }
        change = merged
      }
      try {
        const form = change.toBackendUpdate()
        const { version, status } = await backend.updateDVIR(getAccessToken(getState()), form)
        logger.info(
          `upgraded dvir=${change.remoteId}, version=${change.version} to ${version}, status=${status}`,
        )
        const saved = await save(change.clone({ version }))
        show(saved)
        return saved
      } catch (error) {
        const isStale = BackendError.matchesCode(error, BackendError.StaleOperation)
        if (!isStale || tries === maxTries) throw error
        latest = await save(await fetchDVIR(change.remoteId!, changed, context))
      }
    }
  }
