import { forceSync, lazySync } from 'app/actions/sync'
import { SyncResources } from 'app/models/syncResources'
import type { AsyncAction } from 'app/types'

/**
 * Uploads the logs without the usual wait, because Android stops the app's timers when the driver
 * locks the phone. If this fails, marks the logs again, so that the upload is retried after the
 * usual wait. Otherwise, the next sync could be 15 minutes away.
 */
export const uploadLogs =
  (): AsyncAction =>
  async ({ dispatch }) => {
    const logs = [SyncResources.UPLOAD_DAILY_LOGS]
    await dispatch(forceSync(logs)).catch(() => dispatch(lazySync(logs)))
  }
