/*
 * Prepares folders and crash reporting, then initializes the database, the geodb, the backend and
 * the notifications in this order. A rejection in any awaited step skips the rest and reaches the
 * caller, which ends the startup.
 */
import { getDestroySharedAppDataOnStartup } from 'app/actions/debug'
import { addToastNotificationOfType } from 'app/actions/notifications'
import { repairAccounts } from 'app/actions/profile'
import { Config } from 'app/core/Config'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { NotificationTypes } from 'app/models/notifications'
import { files } from 'app/platform/files'
import type { ActionContext } from 'app/types'
import { setupCrashReporting } from './setupCrashReporting'

const logger = getLogger('app.sagas.index')

/** Initializes the services one after the other, because each may need the previous ones. */
export async function initializeServices(services: ActionContext) {
  const { db, geodb, backend, notifications, dispatch } = services
  await createFolders()
  await setupCrashReporting(dispatch)
  // Outside debug builds the object is empty, so neither the database nor the backend is told to
  // reset.
  const reset = Config.DEBUG ? await getDestroySharedAppDataOnStartup() : {}
  const onReplaced = () => {
    dispatch(addToastNotificationOfType(NotificationTypes.StorageDamaged))
    // Not awaited, so the callback returns at once. A failed repair is therefore caught here and
    // only logged, and startup goes on.
    dispatch(repairAccounts()).catch(error =>
      logger.error(`failed to mend the accounts, error=${describeError(error)}`),
    )
  }
  await db.initialize({ reset: reset.db, onReplaced })
  geodb.initialize()
  await backend.initialize({ reset: reset.backend })
  await notifications.initialize()
}

async function createFolders() {
  const folders = {
    DocumentDirectory: files.documents,
    LibraryDirectory: files.library,
    TemporaryDirectory: files.temporary,
  }
  for (const [name, path] of Object.entries(folders)) logger.debug(`${name}=${path}`)
  // The folders don't depend on each other, so they are created in parallel. One failure is enough
  // to reject.
  await Promise.all(Object.values(folders).map(files.createFolder))
}
