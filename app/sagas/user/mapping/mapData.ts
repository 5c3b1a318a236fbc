/*
 * Turns the progress reports and responses of a map download into the download state of the store,
 * and tells whether maps are installed. The handlers share the run object with mappingTask:
 * isDownloading decides whether a download is paused when that task ends, and hasStartFailed keeps
 * it from starting the navigation again. A busy manager leads to one reset, which deletes the
 * maps, restarts the navigation and begins the download anew.
 */
import {
  cancelDownload,
  setDownloadStatus,
  setMappingStatus,
  startDownload,
} from 'app/actions/mapping'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import type { DownloadResponse, MapDataStatus } from 'app/services/navigation/types'
import type { Run } from './handleNews'

const logger = getLogger('app.sagas.user.mapping')

/**
 * Errors of the query reach the caller. During the start in mappingTask, they count as a failed
 * start.
 */
export function* hasInstalledMaps() {
  const { mapping } = yield* getServices()
  const maps = yield* call(() => mapping.sdk.getInstalledMaps())
  logger.debug(`Installed Maps: ${JSON.stringify(maps, null, 4)}`)
  return maps.length > 0
}

type Progress = Extract<MapDataStatus, { type: 'mapDataUpdate' }>

export function* handleProgress({ status, mapInfo }: Progress, run: Run) {
  const { getState } = yield* getServices()
  const { downloadSize, fileSize } = mapInfo
  // Dividing by a size of 0 would give NaN. With 50 of 200, the result is 25.
  const percent = fileSize === 0 ? 0 : (100 * downloadSize) / fileSize
  run.isDownloading = status === 'downloadStatusDownloading'
  if (status === 'downloadStatusSucceeded') {
    yield* put(
      setDownloadStatus({
        mapDownloadState: 'idle',
        mapDownloadProgress: 100,
        mapDownloadError: null,
        isMapDownloadNeeded: false,
      }),
    )
    // The store's flag counts here, not that of the service, which may be running without maps.
    // The reload is just noted in run.
    if (!getState().mapping.isReady) run.isReloadPending = true
  } else if (status === 'downloadStatusPaused') {
    yield* put(
      setDownloadStatus({
        mapDownloadState: 'paused',
        mapDownloadProgress: percent,
        mapDownloadError: null,
      }),
    )
  } else if (status === 'downloadStatusDownloading') {
    // With a size of 0 or 1, a percentage is of no use: 1 of 1 would already show 100. The
    // progress is -1 instead.
    yield* put(
      setDownloadStatus({
        mapDownloadState: 'inProgress',
        mapDownloadProgress: fileSize <= 1 ? -1 : percent,
        mapDownloadError: null,
      }),
    )
  }
}

export function* handleResponse(response: DownloadResponse, run: Run) {
  const { getState } = yield* getServices()
  if (response === 'mapDownloadResponseSuccess') return
  run.isDownloading = false
  // Both responses mean that the maps are already there, so they end the download without an
  // error.
  const isInstalled =
    response === 'mapDownloadResponseFailurePreinstalled' ||
    response === 'mapDownloadResponseFailureInstalled'
  if (isInstalled) {
    yield* put(
      setDownloadStatus({
        mapDownloadState: 'idle',
        mapDownloadProgress: 0,
        mapDownloadError: null,
        isMapDownloadNeeded: false,
      }),
    )
    if (!getState().mapping.isReady) yield* putResolve(setMappingStatus(true, null))
  } else if (response === 'mapDownloadResponseFailureManagerBusy' && !run.hasResetMaps) {
    // Try this only once. If the manager stays busy, the maps would be deleted again and again.
    run.hasResetMaps = true
    yield* putResolve(cancelDownload())
    // The download starts again only if the navigation does. Otherwise resetMapData has already
    // reported the error.
    if (yield* resetMapData(run)) yield* putResolve(startDownload())
  } else {
    yield* put(setDownloadStatus({ mapDownloadState: 'error', mapDownloadError: response }))
  }
}

/** Deletes the maps and restarts the navigation. Returns false if it fails to start. */
function* resetMapData(run: Run) {
  const { mapping } = yield* getServices()
  try {
    yield* call(() => mapping.stop(true))
    const answer = yield* call(() => mapping.sdk.deleteCopilotData())
    logger.debug(`deleteCopilotData returned ${answer}`)
    yield* call(() => mapping.start())
    return true
  } catch (error) {
    rethrowInterrupt(error)
    // The navigation may be stopped at this point. The flag keeps the loop of mappingTask from
    // trying the start again on its next pass.
    run.hasStartFailed = true
    yield* putResolve(setMappingStatus(false, toError(error)))
    return false
  }
}
