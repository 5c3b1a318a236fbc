/*
 * Defines the actions that describe changes to the mapping state. Each constant ties a string to
 * the shape of the data that must come with it, and serves as the type of a dispatched action, as
 * the search actions do with the two geo search constants. Longer work is split into several
 * actions, such as one for its beginning and one for its end, so that the state can show what is
 * under way.
 */
import { actionType } from 'app/core/store'
import type { RoutingProfile } from 'app/models/ModelRegistry'
import type { MappingState, SearchResult } from 'app/reducers/mapping'
import type {
  AlternateRoute,
  FoundStop,
  Maneuver,
  MapMode,
  MapViewType,
  RouteLeg,
} from 'app/services/navigation/types'

/**
 * Picked from the state itself, so a changed field type there also applies to the download action.
 */
export type DownloadStatus = Pick<
  MappingState,
  'mapDownloadState' | 'isMapDownloadNeeded' | 'mapDownloadProgress' | 'mapDownloadError'
>

export const SET_MAPPING_STATUS = actionType<{
  isReady: boolean
  error: { message: string } | null
}>('mapping/SET_MAPPING_STATUS')
/**
 * Partial, so a sender can report progress alone without repeating the other download fields.
 */
export const SET_DOWNLOAD_STATUS = actionType<Partial<DownloadStatus>>(
  'mapping/SET_DOWNLOAD_STATUS',
)
export const START_DOWNLOAD = actionType('mapping/START_DOWNLOAD')
export const PAUSE_DOWNLOAD = actionType('mapping/PAUSE_DOWNLOAD')
export const RESUME_DOWNLOAD = actionType('mapping/RESUME_DOWNLOAD')
export const CANCEL_DOWNLOAD = actionType('mapping/CANCEL_DOWNLOAD')
export const HIDE_MAP_VIEW = actionType('mapping/HIDE_MAP_VIEW')
export const SHOW_MAP_VIEW = actionType('mapping/SHOW_MAP_VIEW')
export const SET_READY_TO_ADD_STOPS = actionType<{ isReadyToAddStops: boolean }>(
  'mapping/SET_READY_TO_ADD_STOPS',
)
export const SET_SINGLE_SEARCH_STATUS = actionType<{ isSingleSearchReady: boolean }>(
  'mapping/SET_SINGLE_SEARCH_STATUS',
)
export const SET_VOICE_MUTED_STATE = actionType<{ voiceMuted: boolean }>(
  'mapping/SET_VOICE_MUTED_STATE',
)
export const SET_MAP_TRACKING_ENABLED = actionType<{ mapTrackingEnabled: boolean }>(
  'mapping/SET_MAP_TRACKING_ENABLED',
)
export const SET_MAP_VIEW_TYPE = actionType<{ mapViewType: MapViewType }>(
  'mapping/SET_MAP_VIEW_TYPE',
)
export const SET_MAP_MODE = actionType<{ mapMode: MapMode }>('mapping/SET_MAP_MODE')
export const CURRENT_NAVIGATION_VIEW = actionType<{ view: MapViewType | null }>(
  'mapping/CURRENT_NAVIGATION_VIEW',
)
export const GEO_SEARCH_BEGAN = actionType('mapping/GEO_SEARCH_BEGAN')
/**
 * Both fields are required. A successful search sends its results with a null error, and a failed
 * one sends an empty list with the message.
 */
export const GEO_SEARCH_DONE = actionType<{
  results: readonly SearchResult[]
  error: string | null
}>('mapping/GEO_SEARCH_DONE')
/**
 * The stop can be null, so code that handles this action must cope with having no destination.
 */
export const SELECT_DESTINATION = actionType<{ stop: FoundStop | null }>(
  'mapping/SELECT_DESTINATION',
)
export const CALC_ROUTE_BEGAN = actionType('mapping/CALC_ROUTE_BEGAN')
export const CALC_ROUTE_RESULTS = actionType<{ results: readonly RouteLeg[] }>(
  'mapping/CALC_ROUTE_RESULTS',
)
/**
 * Unlike the error, the results may be left out, so a calculation can end without any legs to hand
 * over.
 */
export const CALC_ROUTE_DONE = actionType<{
  results?: readonly RouteLeg[]
  error: string | null
}>('mapping/CALC_ROUTE_DONE')
export const CLEAR_ROUTE = actionType('mapping/CLEAR_ROUTE')
export const ADD_ALTERNATE_ROUTE = actionType<{ alternateRoute: AlternateRoute }>(
  'mapping/ADD_ALTERNATE_ROUTE',
)
export const SELECT_ALTERNATE_ROUTE = actionType<{ id: string }>('mapping/SELECT_ALTERNATE_ROUTE')
export const CLEAR_ALTERNATE_ROUTES = actionType('mapping/CLEAR_ALTERNATE_ROUTES')
export const SHOW_ROUTE_LIMITS = actionType<{ areRouteLimitsShown: boolean }>(
  'mapping/SHOW_ROUTE_LIMITS',
)
export const NAVIGATION_STARTED = actionType('mapping/NAVIGATION_STARTED')
/**
 * Either number may be missing from an update, so a missing one has to be told apart from zero.
 */
export const UPDATE_NAV_INFO = actionType<{ distanceToDest?: number; timeToDest?: number }>(
  'mapping/UPDATE_NAV_INFO',
)
/**
 * Both keys must be present, but each can be null, for example when no further maneuver follows
 * the current one.
 */
export const MANEUVER_UPDATED = actionType<{ current: Maneuver | null; next: Maneuver | null }>(
  'mapping/MANEUVER_UPDATED',
)
export const NAVIGATION_ENDED = actionType('mapping/NAVIGATION_ENDED')
export const SET_ROUTING_PROFILE = actionType<{ routingProfile: RoutingProfile }>(
  'mapping/SET_ROUTING_PROFILE',
)
