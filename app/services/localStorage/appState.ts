import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { LogLag } from 'app/models/log/logClock'

/** Values that are stored apart from the records. Times are ISO 8601 text. */
export interface AppState {
  /** This installation's ID on the backend. Its secret is in the secure storage. */
  appInstall: { installId: string }
  /** The last push token that was sent to the backend. */
  fcmToken: string
  lastBackendPing: { backendTime: string; systemTime: string }
  lastRun: { bundleId: string; buildNumber: number; schemaVersion: number }
  /** The local ID of the driver who is logged in. */
  currentUser: number
  /** By driver: the number of the latest event that the backend is known to have. */
  [dailyLogsSync: `dailyLogsSync:${number}`]: number
  /** By driver, while the phone waits for the backend's logs. */
  [awaitedLogs: `awaitedLogs:${number}`]: AwaitedLogs
  /** By driver: changes that were never sent, and that the driver has to enter again. */
  [lostChanges: `lostChanges:${number}`]: readonly string[]
  /** By driver: profile values that the backend has rejected, after the driver was notified. */
  [refusedValues: `refusedValues:${number}`]: Readonly<Record<string, unknown>>
  /** By driver: statuses to enter again, because the phone's clock was wrong. */
  [withdrawnEntries: `withdrawnEntries:${number}`]: readonly string[]
  /** By driver: how far the log was behind the phone, and the phone ahead of the backend. */
  [logLag: `logLag:${number}`]: LogLag
  /** By carrier: the backend's cursor in the list of document schemes. */
  [documentSchemeSync: `documentSchemeSync:${number}`]: string
  /** By carrier: the ID of the last uploaded record of each device. */
  [rawDataSync: `rawDataSync:${number}`]: Record<string, number>
  /** By device: the ID of the last record before those that the device is transferring. */
  [unfinishedHandOver: `unfinishedHandOver:${number}`]: number
  [messagingTtsOption: `messagingTtsOption:${number}`]: string
  /** As serialized by `RoutingProfile`. */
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

/** Returns true if there is a value, even if it can't be decoded. */
export function hasAppState(key: keyof AppState): StorageOperation<boolean> {
  return async tx => {
    const result = await tx.executeSql('SELECT key FROM appState WHERE key=@key', [key])
    return result.rows.length > 0
  }
}

/** Stores a value. Null removes the key. */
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

/** Adds texts to a stored list, without duplicates. */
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
