import { assert } from 'app/core/assert'
import { type MapMode, type MapViewType, mapModes } from 'app/services/navigation/types'
import type { AsyncAction } from 'app/types'
import {
  SET_MAP_MODE,
  SET_MAP_TRACKING_ENABLED,
  SET_MAP_VIEW_TYPE,
  SET_VOICE_MUTED_STATE,
} from './types'

/** Mutes or unmutes the voice. Without a value, uses the navigation's own setting. */
export const setVoiceMutedState =
  (muted?: boolean): AsyncAction =>
  async ({ dispatch, mapping: { sdk } }) => {
    if (muted !== undefined) await sdk.setVoiceMuted(muted)
    const voiceMuted = muted ?? (await sdk.getVoiceMuted())
    dispatch({ type: SET_VOICE_MUTED_STATE, voiceMuted })
  }

/** Sets the map mode. Without a value, uses the navigation's own setting. */
export const setMapMode =
  (mode?: MapMode): AsyncAction =>
  async ({ dispatch, mapping: { sdk } }) => {
    if (mode !== undefined) {
      assert(mapModes.includes(mode), 'invalid mapMode')
      await sdk.setMapMode(mode)
    }
    dispatch({ type: SET_MAP_MODE, mapMode: mode ?? (await sdk.getMapMode()) })
  }

/** Sets whether the map follows the truck, which only works if the truck's position is known. */
export const setMapTrackingEnabled =
  (enabled: boolean): AsyncAction =>
  async ({ dispatch, mapping }) => {
    const mapTrackingEnabled = enabled && (await mapping.sdk.lockToChevron())
    dispatch({ type: SET_MAP_TRACKING_ENABLED, mapTrackingEnabled })
  }

export const setMapViewType = (mapViewType: MapViewType) => ({
  type: SET_MAP_VIEW_TYPE,
  mapViewType,
})
