/*
 * Reports the state of the navigation library and of its map download to the store. Once the
 * library is ready, its own voice and map settings are loaded first, and only then is it announced
 * as ready. Pausing, resuming and cancelling share one helper, which asks the library and changes
 * the store only if it agrees.
 */
import { getLogger } from 'app/core/logging'
import type { AsyncAction } from 'app/types'
import { setMapMode, setVoiceMutedState } from './mapSettings'
import {
  CANCEL_DOWNLOAD,
  type DownloadStatus,
  PAUSE_DOWNLOAD,
  RESUME_DOWNLOAD,
  SET_DOWNLOAD_STATUS,
  SET_MAPPING_STATUS,
  START_DOWNLOAD,
} from './types'

const logger = getLogger('app.actions.mapping')

const region = 'mapRegionNorthAmericaAll'

export const setMappingStatus =
  (isReady: boolean, error: { message: string } | null): AsyncAction =>
  async ({ dispatch }) => {
    if (isReady) {
      // Called without a value, both actions read the library's setting instead of changing it. If
      // either fails, the ready status isn't dispatched.
      await dispatch(setVoiceMutedState())
      await dispatch(setMapMode())
    }
    dispatch({ type: SET_MAPPING_STATUS, isReady, error })
  }

export const setDownloadStatus = (status: Partial<DownloadStatus>) => ({
  type: SET_DOWNLOAD_STATUS,
  ...status,
})

export const startDownload =
  (): AsyncAction =>
  async ({ dispatch, mapping }) => {
    const answer = await mapping.sdk.downloadMaps([region], [])
    logger.debug(`downloadMaps returned ${answer}`)
    dispatch({ type: START_DOWNLOAD })
  }

type Control = 'pauseMapDownload' | 'resumeMapDownload' | 'cancelMapDownload'

const controlDownload =
  (name: Control, type: typeof PAUSE_DOWNLOAD): AsyncAction =>
  async ({ dispatch, mapping }) => {
    const answer = await mapping.sdk[name](region)
    // With any other answer the store keeps its state, so it doesn't show a pause that didn't
    // happen.
    if (answer === 'mapDownloadResponseSuccess') dispatch({ type })
    else logger.info(`${name} returned ${answer}`)
  }

export const pauseDownload = () => controlDownload('pauseMapDownload', PAUSE_DOWNLOAD)
export const resumeDownload = () => controlDownload('resumeMapDownload', RESUME_DOWNLOAD)
export const cancelDownload = () => controlDownload('cancelMapDownload', CANCEL_DOWNLOAD)
