import type { RoutingProfile } from 'app/models/ModelRegistry'
import { createDriverReducer } from './createDriverReducer'

export interface MappingState {
  isReady: boolean
  hasError: { message: string } | null
  mapDownloadState: 'idle' | 'inProgress' | 'paused' | 'error'
  isMapDownloadNeeded: boolean
  /** In percent; -1 while the size is unknown. */
  mapDownloadProgress: number
  mapDownloadError: unknown
  isSingleSearchReady: boolean
  isReadyToAddStops: boolean
  hideMapView: boolean
  voiceMuted: boolean
  orientationMode: string
  mapTrackingEnabled: boolean
  mapViewType: string
  mapMode: string
  currentNavigationView: string | null
  isCalculating: boolean
  calculateRoutesError: string | null
  routeInfo: object | null
  isNavigating: boolean
  currentManeuver: object | null
  nextManeuver: object | null
  /** In metres. */
  distanceToDest: number | null
  /** In seconds. */
  timeToDest: number | null
  routingProfile: RoutingProfile | null
  isSearching: boolean
  searchResults: readonly object[]
  searchError: string | null
  selectedDestination: object | null
  alternateRoutes: readonly object[]
  selectedAlternateRoute: unknown
  selectedRoute: unknown
  view: {
    latitude: number
    longitude: number
    zoomLevel: number
    orientation: number
    tilt: number
  }
}

export const mappingReducer = createDriverReducer<MappingState>([], {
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
  view: { latitude: 41.6522, longitude: -98.2068, zoomLevel: 3.572, orientation: 0, tilt: 0 },
})
