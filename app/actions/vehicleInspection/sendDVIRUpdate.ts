import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { DVIR } from 'app/models/ModelRegistry'
import { holdsChange, layOver } from 'app/models/vehicleInspection/layOver'
import { getAccessToken } from 'app/reducers/user'
import { getDVIRById, saveDVIR, updateCopyOfDVIR } from 'app/services/localStorage/dvirs'
import type { AsyncAction } from 'app/types'
import { updateDVIRLists } from './lists'
import { fetchDVIR, uploadDVIR } from './uploadDVIR'

const logger = getLogger('app.actions.vehicleInspection')

const maxTries = 3

/**
 * Sends a changed report. When the back-end has a newer version the change is laid over that, or
 * refused if it no longer fits. Nothing of it is stored before the back-end has it, unless the driver
 * keeps the reports on the phone alone.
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
    // It goes out with the next synchronisation, so this needs no network.
    if (stored && !stored.remoteId && holdsChange(stored, changed)) return stored

    let change = changed
    // Other drivers' reports may be known from a list alone.
    let latest = changed.id === null ? null : await dispatch(uploadDVIR(changed.id))
    for (let tries = 1; ; tries++) {
      if (latest && (latest.version ?? 0) > (change.version ?? 0)) {
        if (holdsChange(latest, changed)) {
          show(latest)
          return latest
        }
        const merged = layOver(change, latest)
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
