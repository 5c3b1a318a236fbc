import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { LogLag } from 'app/models/log/logClock'

/** What is kept apart from the records; date-times are ISO 8601 texts. */
export interface AppState {
  /** This installation as the back-end knows it; its secret lies in the secure storage. */
  appInstall: { installId: string }
  /** The push token that the back-end was last given. */
  fcmToken: string
  lastBackendPing: { backendTime: string; systemTime: string }
  lastRun: { bundleId: string; buildNumber: number; schemaVersion: number }
  /** The local id of the driver who is logged in. */
  currentUser: number
  /** By driver: the last event that the back-end is known to have. */
  [dailyLogsSync: `dailyLogsSync:${number}`]: number
  /** By driver, while the phone waits for the backend's logs. */
  [awaitedLogs: `awaitedLogs:${number}`]: AwaitedLogs
  /** By driver: changes that were never sent, to be entered again. */
  [lostChanges: `lostChanges:${number}`]: readonly string[]
  /** By driver: the values of profile fields that the back-end has refused, and the driver knows it. */
  [refusedValues: `refusedValues:${number}`]: Readonly<Record<string, unknown>>
  /** By driver: statuses that were entered while the phone's clock was wrong, to be entered again. */
  [withdrawnEntries: `withdrawnEntries:${number}`]: readonly string[]
  /** By driver: how far the log was behind the phone, and that ahead of the back-end. */
  [logLag: `logLag:${number}`]: LogLag
  /** By carrier: the back-end's cursor. */
  [documentSchemeSync: `documentSchemeSync:${number}`]: string
  /** By carrier: the last record uploaded of each device. */
  [rawDataSync: `rawDataSync:${number}`]: Record<string, number>
  /** By device: the last record of all before those that it is handing over. */
  [unfinishedHandOver: `unfinishedHandOver:${number}`]: number
  [messagingTtsOption: `messagingTtsOption:${number}`]: string
  /** As `RoutingProfile` serialises it. */
  [routingProfile: `routingProfile:${number}`]: Record<string, unknown>
}

interface AwaitedLogs {
  /** The last number that was given to an event before the phone started waiting. */
  sequenceNo: number
  /** Missing while the phone waits for all logs. */
  dates?: readonly string[]
}

const logger = getLogger('app.services.localStorage.ops')

/** Returns null if there is no value, or if it can't be decoded. */
export function getAppState<Key extends keyof AppState>(
  key: Key,
): StorageOperation<AppState[Key] | null> {
  return async tx => {
    const result = await tx.executeSql<{ value: string }>(
      'SELECT value FROM appState WHERE key=@key',
      [key],
    )
    try {
      return JSON.parse(result.scalar('value') ?? 'null')
    } catch (error) {
      logger.error(`cannot read app state key=${key}, error=${describeError(error)}`)
      return null
    }
  }
}

/** Whether there is a value, be it readable or not. */
export function hasAppState(key: keyof AppState): StorageOperation<boolean> {
  return async tx => {
    const result = await tx.executeSql('SELECT key FROM appState WHERE key=@key', [key])
    return result.rows.length > 0
  }
}

/** Null removes the key. */
export function setAppState<Key extends keyof AppState>(
  key: Key,
  value: AppState[Key] | null,
): StorageOperation<unknown> {
  if (value == null) {
    return tx => {
      logger.trace(`deleting app state key=${key}`)
      return tx.executeSql('DELETE FROM appState WHERE key=@key', [key])
    }
  }
  return tx => {
    logger.trace(`setting app state key=${key}`)
    return tx.executeSql('INSERT OR REPLACE INTO appState(key, value) VALUES(@key, @value)', [
      key,
      JSON.stringify(value),
    ])
  }
}

/** Adds texts to a list of them, each once. */
export function addToAppState(
  key: `lostChanges:${number}` | `withdrawnEntries:${number}`,
  texts: readonly string[],
): StorageOperation<void> {
  return async tx => {
    if (texts.length === 0) return
    const earlier = (await tx.dispatch(getAppState(key))) ?? []
    await tx.dispatch(setAppState(key, [...new Set([...earlier, ...texts])]))
  }
}
