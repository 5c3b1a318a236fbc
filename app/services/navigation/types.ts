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

/** Where a route is to lead. Without a position its town tells where that is. */
export type PlannedStop = Partial<Point> & Omit<RouteStop, keyof Point>

/** In seconds and metres. */
export interface RouteLeg {
  time: number
  distance: number
}

/** A turn as the navigation describes it. */
export interface Maneuver {
  guidanceInstruction: string
  /** Ready to be shown; empty when the truck is there. */
  distanceToNextTurn: string
  streetNameForNextTurn: string
  exitRoadName: string
  turnIconForNextTurn: string
}

/** One of the turns of a way that isn't driven yet. */
export interface ListedManeuver extends Maneuver {
  /** To the next turn, in metres and seconds. */
  distance: number
  time: number
  nextRoadName: string
}

/** One of the ways to choose from. */
export interface AlternateRoute {
  id: string
  /** In seconds. */
  travelTime: number
  /** In metres. */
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
  /** Unreachable is where no road for trucks is known near the destination. */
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
  /** As measured, wherever the truck is drawn. */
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
 * What the application asks of a navigation. Ours is `NavigationEngine`; a commercial one can take
 * its place.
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
  /** Gives the id of each stop's marker. */
  addImageSet(stops: readonly Point[], icon: string): Promise<readonly string[]>
  clearImageSets(): Promise<void>

  setRoutingProfile(name: string, profile: Readonly<Record<string, unknown>>): Promise<void>
  /** With a fixed start the first stop is that, else the truck. */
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
  /** In metres and seconds. */
  getNavigationInfo(): Promise<{ distanceToDest?: number; timeToDest?: number }>
  /** Whether the map follows the truck from now on. */
  lockToChevron(): Promise<boolean>
  setMapFrame(south: number, west: number, north: number, east: number): Promise<void>
  getMapMode(): Promise<MapMode>
  setMapMode(mode: MapMode): Promise<void>
  getVoiceMuted(): Promise<boolean>
  setVoiceMuted(isMuted: boolean): Promise<void>

  /** What its map view draws and reports. */
  readonly scene: SceneStore
  /** For the names on the map, the largest first. */
  findLargeTowns(count: number, area?: Box): Promise<readonly Town[]>
  showView(view: MapViewType): void
  leaveItinerary(): void
  tapWay(id: string): void
  releaseMap(): void
}
