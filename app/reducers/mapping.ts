/*
 * Records what the navigation reports and what the driver chooses on the map: map downloads, place
 * search, route calculation and guidance. Searches and calculations have a pair of actions, such
 * as CALC_ROUTE_BEGAN and CALC_ROUTE_DONE, that switch a flag on and off; the results come with
 * the second one or in an action of their own. Alternate routes are collected one by one and then
 * selected by ID. When a ready navigation stops, nearly the whole state goes back to
 * `initialState`, so these steps have to start again.
 */
import * as types from 'app/actions/mapping/types'
import { omitAbsent } from 'app/core/omitAbsent'
import { on } from 'app/core/store'
import type { RoutingProfile } from 'app/models/ModelRegistry'
import type {
  AlternateRoute,
  DownloadResponse,
  FoundStop,
  Maneuver,
  MapMode,
  MapOrientation,
  MapViewType,
  RouteLeg,
} from 'app/services/navigation/types'
import { createDriverReducer } from './createDriverReducer'

/** A place that was found, with the ID of its marker on the map. */
export type SearchResult = FoundStop & { id: string }

export interface MappingState {
  /** True if the navigation is running and has its maps. */
  isReady: boolean
  /** The message is "permissions" while a permission is missing. */
  hasError: { message: string } | null
  /**
   * START_DOWNLOAD and RESUME_DOWNLOAD both set 'inProgress', but only the first resets the
   * progress to 0. 'paused' and 'error' can only come with SET_DOWNLOAD_STATUS.
   */
  mapDownloadState: 'idle' | 'inProgress' | 'paused' | 'error'
  /**
   * `isMapUsable` is false while this is true, even if the navigation is ready.
   */
  isMapDownloadNeeded: boolean
  /** In percent; -1 while the size is unknown. */
  mapDownloadProgress: number
  mapDownloadError: DownloadResponse | null
  isSingleSearchReady: boolean
  isReadyToAddStops: boolean
  /** True while the map is covered because the navigation loads its first maps. */
  hideMapView: boolean
  voiceMuted: boolean
  orientationMode: MapOrientation
  /** True if the map follows the truck. */
  mapTrackingEnabled: boolean
  mapViewType: MapViewType
  mapMode: MapMode
  /** The view that the navigation says it shows. */
  currentNavigationView: MapViewType | 'mapViewTypeInvalid' | null
  isCalculating: boolean
  calculateRoutesError: string | null
  /**
   * A new calculation leaves the old route here until CALC_ROUTE_RESULTS or CLEAR_ROUTE replaces
   * it.
   */
  routeInfo: readonly RouteLeg[] | null
  isNavigating: boolean
  /** True while the driver sees what the routes don't account for. */
  areRouteLimitsShown: boolean
  /**
   * Set together with `nextManeuver` and emptied when the navigation ends, so `hasArrived` is
   * false from then on until another maneuver arrives.
   */
  currentManeuver: Maneuver | null
  nextManeuver: Maneuver | null
  /** In meters. */
  distanceToDest: number | null
  /** In seconds. */
  timeToDest: number | null
  routingProfile: RoutingProfile | null
  /**
   * When this becomes true, the selected destination is cleared, but `searchResults` still holds
   * the places of the previous search until the new one is done.
   */
  isSearching: boolean
  searchResults: readonly SearchResult[]
  searchError: string | null
  selectedDestination: FoundStop | null
  /**
   * Routes are appended as they come and pile up until CLEAR_ALTERNATE_ROUTES, so clear them
   * before collecting another set. If two have the same ID, the first one is selected.
   */
  alternateRoutes: readonly AlternateRoute[]
  /**
   * Kept even if no route has this ID; `selectedRoute` is null then, and a route added later
   * doesn't fill it. Add the routes before selecting one.
   */
  selectedAlternateRoute: string | null
  /** The route that the driver has chosen. */
  selectedRoute: AlternateRoute | null
}

/** Returns true if the map can be shown and can calculate routes. */
export const isMapUsable = ({ isReady, isMapDownloadNeeded }: MappingState) =>
  isReady && !isMapDownloadNeeded

/** Returns true if the guidance has reached its end. */
export const hasArrived = ({ currentManeuver }: MappingState) =>
  currentManeuver?.turnIconForNextTurn === 'turnIconEndPointFlag' &&
  currentManeuver.distanceToNextTurn === ''

/**
 * Serves as the first state and as the target of the reset in SET_MAPPING_STATUS, so a new field
 * loses its value when the navigation stops unless the reset carries it over.
 */
const initialState: MappingState = {
  isReady: false,
  hasError: null,
  mapDownloadState: 'idle',
  isMapDownloadNeeded: false,
  mapDownloadProgress: 100,
  mapDownloadError: null,
  isSingleSearchReady: false,
  isReadyToAddStops: false,
  hideMapView: false,
  voiceMuted: false,
  orientationMode: 'mapOrientationNorthUp',
  mapTrackingEnabled: true,
  mapViewType: 'mapViewType2DNoWidgets',
  mapMode: 'mapModeAuto',
  currentNavigationView: 'mapViewTypeInvalid',
  isCalculating: false,
  calculateRoutesError: null,
  routeInfo: null,
  isNavigating: false,
  areRouteLimitsShown: false,
  currentManeuver: null,
  nextManeuver: null,
  distanceToDest: null,
  timeToDest: null,
  routingProfile: null,
  isSearching: false,
  searchResults: [],
  searchError: null,
  selectedDestination: null,
  alternateRoutes: [],
  selectedAlternateRoute: null,
  selectedRoute: null,
}

/**
 * The fields of SET_DOWNLOAD_STATUS are spread into the state as they come, so they need the names
 * used in `MappingState`. `type` is taken out first, or it would be stored too.
 */
export const mappingReducer = createDriverReducer<MappingState>(
  [
    on(types.SET_MAPPING_STATUS, (state, { isReady, error }) => {
      // Only the step from ready to not ready goes on to the reset. From false to false just these
      // two fields change, so what was set before the navigation became ready is kept.
      if (isReady || !state.isReady) return { ...state, isReady, hasError: error }
      // Keep the truck's profile when the navigation stops.
      const { mapDownloadState, routingProfile } = state
      // A 'paused' download is still 'paused' after the stop, while for example `alternateRoutes`
      // is empty and `isNavigating` is false.
      return { ...initialState, mapDownloadState, routingProfile }
    }),
    on(types.SET_DOWNLOAD_STATUS, (state, { type, ...status }) => ({ ...state, ...status })),
    on(types.START_DOWNLOAD, state => ({
      ...state,
      mapDownloadState: 'inProgress',
      mapDownloadProgress: 0,
      mapDownloadError: null,
    })),
    on(types.RESUME_DOWNLOAD, state => ({ ...state, mapDownloadState: 'inProgress' })),
    on(types.CANCEL_DOWNLOAD, state => ({ ...state, mapDownloadState: 'idle' })),
    on(types.HIDE_MAP_VIEW, state => ({ ...state, hideMapView: true })),
    on(types.SHOW_MAP_VIEW, state => ({ ...state, hideMapView: false })),
    on(types.SET_READY_TO_ADD_STOPS, (state, { isReadyToAddStops }) => ({
      ...state,
      isReadyToAddStops,
    })),
    on(types.SET_SINGLE_SEARCH_STATUS, (state, { isSingleSearchReady }) => ({
      ...state,
      isSingleSearchReady,
    })),
    on(types.SET_VOICE_MUTED_STATE, (state, { voiceMuted }) => ({ ...state, voiceMuted })),
    on(types.SET_MAP_TRACKING_ENABLED, (state, { mapTrackingEnabled }) => ({
      ...state,
      mapTrackingEnabled,
    })),
    on(types.SET_MAP_VIEW_TYPE, (state, { mapViewType }) => ({ ...state, mapViewType })),
    on(types.SET_MAP_MODE, (state, { mapMode }) => ({ ...state, mapMode })),
    on(types.CURRENT_NAVIGATION_VIEW, (state, { view }) => ({
      ...state,
      currentNavigationView: view,
    })),
    on(types.GEO_SEARCH_BEGAN, state => ({
      ...state,
      isSearching: true,
      selectedDestination: null,
    })),
    on(types.GEO_SEARCH_DONE, (state, { results, error }) => ({
      ...state,
      searchResults: results,
      isSearching: false,
      searchError: error,
    })),
    on(types.SELECT_DESTINATION, (state, { stop }) => ({ ...state, selectedDestination: stop })),
    on(types.CALC_ROUTE_BEGAN, state => ({
      ...state,
      isCalculating: true,
      calculateRoutesError: null,
    })),
    on(types.CALC_ROUTE_RESULTS, (state, { results }) => ({ ...state, routeInfo: results })),
    on(types.CALC_ROUTE_DONE, (state, { error }) => ({
      ...state,
      isCalculating: false,
      calculateRoutesError: error,
    })),
    on(types.CLEAR_ROUTE, state => ({ ...state, routeInfo: null, calculateRoutesError: null })),
    on(types.ADD_ALTERNATE_ROUTE, (state, { alternateRoute }) => ({
      ...state,
      alternateRoutes: [...state.alternateRoutes, alternateRoute],
    })),
    on(types.SELECT_ALTERNATE_ROUTE, (state, { id }) => ({
      ...state,
      selectedAlternateRoute: id,
      selectedRoute: state.alternateRoutes.find(route => route.id === id) ?? null,
    })),
    on(types.CLEAR_ALTERNATE_ROUTES, state => ({
      ...state,
      alternateRoutes: [],
      selectedAlternateRoute: null,
      selectedRoute: null,
    })),
    on(types.NAVIGATION_STARTED, state => ({ ...state, isNavigating: true })),
    on(types.SHOW_ROUTE_LIMITS, (state, { areRouteLimitsShown }) => ({
      ...state,
      areRouteLimitsShown,
    })),
    on(types.UPDATE_NAV_INFO, (state, { distanceToDest, timeToDest }) => ({
      ...state,
      ...omitAbsent({ distanceToDest, timeToDest }),
    })),
    on(types.MANEUVER_UPDATED, (state, { current, next }) => ({
      ...state,
      currentManeuver: current,
      nextManeuver: next,
    })),
    on(types.NAVIGATION_ENDED, state => ({
      ...state,
      isNavigating: false,
      currentManeuver: null,
      nextManeuver: null,
      distanceToDest: null,
      timeToDest: null,
    })),
    on(types.SET_ROUTING_PROFILE, (state, { routingProfile }) => ({ ...state, routingProfile })),
  ],
  initialState,
)
