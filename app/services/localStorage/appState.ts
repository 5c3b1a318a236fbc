import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'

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
  /** By driver: the highest sequence number received. */
  [dailyLogsSync: `dailyLogsSync:${number}`]: number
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

const logger = getLogger('app.services.localStorage.ops')

export function getAppState<Key extends keyof AppState>(
  key: Key,
): StorageOperation<AppState[Key] | null> {
  return async tx => {
    const result = await tx.executeSql<{ value: string }>(
      'SELECT value FROM appState WHERE key=@key',
      [key],
    )
    return JSON.parse(result.scalar('value') ?? 'null')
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
