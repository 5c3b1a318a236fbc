/*
 * Sends the user's reports that local storage lists as dirty, one after the other. The list is
 * read once, and each ID is then passed to uploadReport in an attempt of its own.
 */
import { uploadReport } from 'app/actions/dotInspection'
import { getLogger } from 'app/core/logging'
import { call, getServices, putResolve } from 'app/core/tasks'
import { SyncResources } from 'app/models/syncResources'
import { getDirtyReports } from 'app/services/localStorage/reports'
import { attempt } from './attempt'

const logger = getLogger('app.sagas.user.sync.resources')

/** Uploads the inspection reports that the backend doesn't have yet. */
export function* uploadReports() {
  const { db, getState } = yield* getServices()
  const { user } = getState()
  // A user has to be loaded by now, because without one this line throws.
  const reports = yield* call(() => db.dispatch(getDirtyReports(user!.id!)))
  if (reports.length === 0) logger.debug('no reports to upload')
  for (const { id } of reports) {
    const purpose = `upload report=${id}`
    yield* attempt(SyncResources.UPLOAD_REPORTS, purpose, function* () {
      yield* putResolve(uploadReport(id!))
    })
  }
}
