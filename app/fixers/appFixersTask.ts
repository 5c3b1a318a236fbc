import { deepEqual } from 'app/core/deepEqual'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { SystemInfo } from 'app/core/SystemInfo'
import { call, getServices } from 'app/core/tasks'
import { type AppState, getAppState, setAppState } from 'app/services/localStorage/appState'
import type { Services } from 'app/types'
import { trimUnappliableDailyLogEvents } from './trimUnappliableDailyLogEvents'

type LastRun = AppState['lastRun']

interface Fixer {
  name: string
  /** The last database version whose data may need the repair. */
  rootSchemaVersion: number
  run: (services: Services) => Promise<void>
}

const logger = getLogger('app.fixers')

const fixers: Fixer[] = [
  {
    name: 'trimUnappliableDailyLogEvents',
    rootSchemaVersion: 26,
    run: trimUnappliableDailyLogEvents,
  },
]

/** Repairs data that an earlier build has stored, before anything reads it. */
export function* appFixersTask() {
  yield* call(fixStoredData, yield* getServices())
}

async function fixStoredData(services: Services) {
  const { db } = services
  const previous = await db.dispatch(getAppState('lastRun'))
  if (previous) {
    const { bundleId, buildNumber, schemaVersion } = previous
    logger.debug(
      `detected app last run from bundle=${bundleId}, version=${buildNumber} schema=${schemaVersion}`,
    )
  }
  const current: LastRun = {
    bundleId: SystemInfo.appBundleId,
    buildNumber: Number(SystemInfo.appBuildNumber),
    schemaVersion: await db.getVersion(),
  }
  const chosen = chooseFixers(previous, current)
  logger.debug(`found ${chosen.length} fixers`)
  for (const { name, run } of chosen) {
    logger.info(`running fixer=${name}`)
    await run(services)
  }
  // Most starts change nothing, and on a cheap phone a commit can take longer than everything
  // above.
  if (deepEqual(previous, current)) return
  try {
    await db.dispatch(setAppState('lastRun', current))
  } catch (error) {
    // The phone's storage may be full. The app has to start anyway.
    logger.error(`failed to note this run, error=${describeError(error)}`)
  }
}

function chooseFixers(previous: LastRun | null, current: LastRun) {
  if (!previous) {
    logger.trace('first run of application')
    return []
  }
  const isUpgrade =
    (previous.bundleId === current.bundleId && previous.buildNumber < current.buildNumber) ||
    previous.schemaVersion < current.schemaVersion
  if (!isUpgrade) {
    logger.trace('no change between last run and current run')
    return []
  }
  return fixers.filter(
    ({ rootSchemaVersion }) =>
      previous.schemaVersion <= rootSchemaVersion && rootSchemaVersion < current.schemaVersion,
  )
}
