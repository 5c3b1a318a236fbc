import {
  addAlternateRoute,
  selectAlternateRoute,
  setDownloadStatus,
  setMappingStatus,
  setReadyToAddStops,
  setSingleSearchReady,
  singleSearchInit,
} from 'app/actions/mapping'
import {
  CALC_ROUTE_DONE,
  CALC_ROUTE_RESULTS,
  CURRENT_NAVIGATION_VIEW,
  HIDE_MAP_VIEW,
  MANEUVER_UPDATED,
  SHOW_MAP_VIEW,
} from 'app/actions/mapping/types'
import { call, delay, getServices, put, putResolve } from 'app/core/tasks'
import type {
  MapDataStatus,
  NavigationStatus,
  RouteStatus,
  UiStatus,
} from 'app/services/navigation/types'
import { handleProgress, handleResponse } from './mapData'

/** What the mapping task remembers between two pieces of news. */
export interface Run {
  /** True if the navigation failed to start. The app doesn't retry this before the next login. */
  hasStartFailed: boolean
  /** True while the navigation loads the first downloaded maps. */
  isReloadPending: boolean
  isDownloading: boolean
  hasResetMaps: boolean
}

/**
 * News from the navigation. It is handled in order of arrival, because later news builds on earlier
 * news.
 */
export interface News {
  route?: RouteStatus
  navigation?: NavigationStatus
  mapData?: MapDataStatus
  ui?: UiStatus
}

const coverMs = 500

export function* handleNews({ route, navigation, mapData, ui }: News, run: Run) {
  const { mapping } = yield* getServices()
  if (route && mapping.isReady) yield* handleRoute(route, run)
  if (navigation && mapping.isReady) yield* handleManeuver(navigation)
  if (mapData) yield* handleMapData(mapData, run)
  if (ui) yield* handleUi(ui)
}

function* handleRoute(status: RouteStatus, run: Run) {
  const { getState, mapping } = yield* getServices()
  const { isCalculating, isSingleSearchReady } = getState().mapping
  switch (status.type) {
    case 'completeRouteCalculation': {
      const results = yield* call(() => mapping.sdk.getRouteLegs())
      yield* put({ type: CALC_ROUTE_RESULTS, results })
      break
    }
    case 'readyToAddStops':
      yield* put(setReadyToAddStops(true))
      if (!isSingleSearchReady) yield* putResolve(singleSearchInit())
      if (run.isReloadPending) {
        run.isReloadPending = false
        yield* put({ type: HIDE_MAP_VIEW })
        yield* putResolve(setMappingStatus(true, null))
        yield* call(() => mapping.sdk.showNavigationView())
      }
      break
    case 'singleSearchReady':
      yield* put(setSingleSearchReady(true))
      break
    case 'routeCalculation':
      if (!status.alternateRouteInfo) break
      yield* put(addAlternateRoute(status.alternateRouteInfo))
      if (isCalculating) yield* put({ type: CALC_ROUTE_DONE, error: null })
      break
    case 'alternateRouteSelected':
      yield* put(selectAlternateRoute(status.tripId))
      break
    case 'failedRouteCalculation':
      if (isCalculating)
        yield* put({
          type: CALC_ROUTE_DONE,
          error: status.isUnreachable ? 'unreachable' : 'failed',
        })
  }
}

function* handleManeuver({ current }: NavigationStatus) {
  const isGuiding = current.guidanceInstruction !== 'Enter a stop for route guidance.'
  yield* put({ type: MANEUVER_UPDATED, current: isGuiding ? current : null, next: null })
}

function* handleMapData(status: MapDataStatus, run: Run) {
  if (status.type === 'mapDataUpdate') yield* handleProgress(status, run)
  else if (status.type === 'mapDownloadResponse') yield* handleResponse(status.response, run)
  else yield* put(setDownloadStatus({ mapDownloadProgress: 0, isMapDownloadNeeded: true }))
}

function* handleUi(status: UiStatus) {
  const { getState } = yield* getServices()
  const view = status.type === 'showNavigationScreen' ? status.view : null
  yield* put({ type: CURRENT_NAVIGATION_VIEW, view })
  if (!view || view === 'mapViewType3D' || !getState().mapping.hideMapView) return
  yield* delay(coverMs)
  yield* put({ type: SHOW_MAP_VIEW })
}
