import type { Listenable } from 'app/core/Emitter'
import type { Box, Point } from 'app/core/sphere'
import type { Town } from '../GeoDatabase'
import type { RouteStop } from './roads/route'
import type { SceneStore } from './SceneStore'

export type MapViewType =
  | 'mapViewTypeItinerary'
  | 'mapViewTypeSafety'
  | 'mapViewType3D'
  | 'mapViewType3DNoWidgets'
  | 'mapViewType3DSplit'
  | 'mapViewType2D'
  | 'mapViewType2DNoWidgets'
  | 'mapViewType2DSplit'

export type MapOrientation = 'mapOrientationNorthUp' | 'mapOrientationHeadingUp'

export const mapModes = ['mapModeAuto', 'mapModeDay', 'mapModeNight'] as const
export type MapMode = (typeof mapModes)[number]

export type RoutePreviewMode = 'routePreviewModeNoPreview' | 'routePreviewModeTripMapNoWidgets'

/** A place that was found, or that a route leads to. */
export interface FoundStop extends Point {
  name: string
  streetAddress: string
  city: string
  state: string
  zip: string
  country: string
}

export interface SearchAnswer {
  stops: readonly FoundStop[]
  error: 'singleSearchOK' | 'singleSearchFailureInit' | 'singleSearchFailureDataNotAvailable'
}

/** A stop to plan a route to. Without a position, its town is used to locate it. */
export type PlannedStop = Partial<Point> & Omit<RouteStop, keyof Point>

/** In seconds and meters. */
export interface RouteLeg {
  time: number
  distance: number
}

/** A turn as the navigation describes it. */
export interface Maneuver {
  guidanceInstruction: string
  /** Formatted for the screen. Empty if the truck is already there. */
  distanceToNextTurn: string
  streetNameForNextTurn: string
  exitRoadName: string
  turnIconForNextTurn: string
}

/** A turn of a route that the driver hasn't started yet. */
export interface ListedManeuver extends Maneuver {
  /** To the next turn, in meters. The time is in seconds. */
  distance: number
  time: number
  nextRoadName: string
}

/** One of the routes to choose from. */
export interface AlternateRoute {
  id: string
  /** In seconds. */
  travelTime: number
  /** In meters. */
  length: number
  maneuvers: readonly ListedManeuver[]
}

export type DownloadResponse =
  | 'mapDownloadResponseSuccess'
  | 'mapDownloadResponseFailureManagerBusy'
  | 'mapDownloadResponseFailurePreinstalled'
  | 'mapDownloadResponseFailureInstalled'
  | 'mapDownloadResponseFailureInsufficientDiskSpace'
  | 'mapDownloadResponseFailureNetwork'

export type RouteStatus =
  | { type: 'readyToAddStops' }
  | { type: 'singleSearchReady' }
  | { type: 'completeRouteCalculation' }
  | { type: 'routeCalculation'; alternateRouteInfo: AlternateRoute | null }
  | { type: 'alternateRouteSelected'; tripId: string }
  /** `isUnreachable` is true if no road for trucks is known near the destination. */
  | { type: 'failedRouteCalculation'; isUnreachable: boolean }

export interface NavigationStatus {
  type: 'maneuverUpdated'
  current: Maneuver
}

export type MapDataStatus =
  | {
      type: 'mapDataUpdate'
      status: 'downloadStatusDownloading' | 'downloadStatusPaused' | 'downloadStatusSucceeded'
      /** In bytes. */
      mapInfo: { downloadSize: number; fileSize: number }
    }
  | { type: 'readyToDownloadInitialMapData' }
  | { type: 'mapDownloadResponse'; response: DownloadResponse }

export type UiStatus =
  | { type: 'showNavigationScreen'; view: MapViewType }
  | { type: 'leaveNavigationScreen' }

export interface SdkEvents {
  /** As measured. The map may show the truck elsewhere, on its route. */
  positionUpdated: Point
  positionLost: undefined
  routeStatus: RouteStatus
  navigationStatus: NavigationStatus
  mapDataStatus: MapDataStatus
  uiStatus: UiStatus
}

export interface ConfigValue {
  name: 'configNotificationInterval' | 'configChevronDisplay'
  value: number | string
}

/**
 * What the app needs from a navigation SDK. `NavigationEngine` is ours, and a commercial one could
 * replace it.
 */
export interface NavigationSdk extends Listenable<SdkEvents> {
  initMaps(): Promise<void>
  suspendModule(): Promise<void>
  resumeModule(): Promise<void>
  stopMaps(): Promise<void>
  deleteCopilotData(): Promise<boolean>
  setNotificationChannelId(id: string | null): Promise<void>
  setConfigValue(value: ConfigValue): Promise<void>
  setPOIDisplaySetting(setting: 'poiDisplaySettingNever'): Promise<void>

  getInstalledMaps(): Promise<readonly string[]>
  downloadMaps(regions: readonly string[], others: readonly string[]): Promise<DownloadResponse>
  pauseMapDownload(region: string): Promise<DownloadResponse>
  resumeMapDownload(region: string): Promise<DownloadResponse>
  cancelMapDownload(region: string): Promise<DownloadResponse>

  singleSearchInit(): Promise<void>
  singleSearch(text: string): Promise<SearchAnswer>
  /** Returns the ID of each stop's marker. */
  addImageSet(stops: readonly Point[], icon: string): Promise<readonly string[]>
  clearImageSets(): Promise<void>

  setRoutingProfile(name: string, profile: Readonly<Record<string, unknown>>): Promise<void>
  /** With `hasFixedStart`, the route starts at the first stop, otherwise at the truck. */
  addNewRoute(
    stops: readonly PlannedStop[],
    mode: RoutePreviewMode,
    hasFixedStart: boolean,
  ): Promise<void>
  calculateRoute(): Promise<void>
  getRouteLegs(): Promise<readonly RouteLeg[]>
  selectAlternateRoute(id: string): Promise<boolean>
  clearRoute(): Promise<void>
  isReceivingGPSSignal(): Promise<boolean>

  showNavigationView(): Promise<void>
  pauseNavigation(): Promise<void>
  resumeNavigation(): Promise<void>
  /** In meters and seconds. */
  getNavigationInfo(): Promise<{ distanceToDest?: number; timeToDest?: number }>
  /** Makes the map follow the truck. Resolves to false if the truck's position is unknown. */
  lockToChevron(): Promise<boolean>
  setMapFrame(south: number, west: number, north: number, east: number): Promise<void>
  getMapMode(): Promise<MapMode>
  setMapMode(mode: MapMode): Promise<void>
  getVoiceMuted(): Promise<boolean>
  setVoiceMuted(isMuted: boolean): Promise<void>

  /** What the SDK's map view draws. */
  readonly scene: SceneStore
  /** Returns towns for the labels on the map, largest first. */
  findLargeTowns(count: number, area?: Box): Promise<readonly Town[]>
  showView(view: MapViewType): void
  leaveItinerary(): void
  tapRoute(id: string): void
  releaseMap(): void
}
