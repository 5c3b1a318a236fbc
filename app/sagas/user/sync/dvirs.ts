import { uploadDVIR } from 'app/actions/vehicleInspection/uploadDVIR'
import { call, getServices, putResolve } from 'app/core/tasks'
import { SyncResources } from 'app/models/syncResources'
import { getNewDVIRs } from 'app/services/localStorage/dvirs'
import { attempt } from './attempt'

const { UPLOAD_DVIRS } = SyncResources

/** Sends the reports that the back-end does not have yet. */
export function* uploadDVIRs() {
  const { db, getState } = yield* getServices()
  const dvirs = yield* call(() => db.dispatch(getNewDVIRs(getState().user!.id!)))
  for (const { id } of dvirs) {
    yield* call(attempt, UPLOAD_DVIRS, `upload dvir=${id}`, function* () {
      yield* putResolve(uploadDVIR(id!))
    })
  }
}
