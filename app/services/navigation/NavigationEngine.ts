/*
 * Turns the commands of a navigation SDK into changes of a shared scene and events for listeners.
 * `addNewRoute` has the planner locate the stops, `preview` shows the routes to choose from, and
 * `calculateRoute` or `resumeNavigation` passes one of them to `guide`, which creates the
 * guidance. Positions from the locator then go through `takePosition`, which advances the guidance
 * unless it is paused, moves the truck, and looks for a new route when the truck has left the old
 * one. Planning and routing are asynchronous, so their results are dropped if the plan or guidance
 * they were meant for has been replaced. The locator runs between `start` and `stop`, so
 * `initMaps` or `resumeModule` has to come first.
 */
import { Emitter } from 'app/core/Emitter'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { type Box, getHeading, getMiles, type Point } from 'app/core/sphere'
import type { GeoDatabase } from '../GeoDatabase'
import { sayTurn, stopTurn } from '../voice'
import { describeRoute, metersPerMile, toSeconds } from './describeRoute'
import { Guidance } from './Guidance'
import { isNight } from './isNight'
import { createBundledMaps, type MapSource } from './maps'
import { RoutePlanner } from './RoutePlanner'
import { openRoads } from './roads/openRoads'
import type { RoadNetwork } from './roads/RoadNetwork'
import { NoRoadError, type Route } from './roads/route'
import { getFrame, getPoints, SceneStore } from './SceneStore'
import { TruckLocator, type WatchTruck } from './TruckLocator'
import type {
  ConfigValue,
  DownloadResponse,
  FoundStop,
  Maneuver,
  MapMode,
  MapViewType,
  NavigationSdk,
  PlannedStop,
  RoutePreviewMode,
  SdkEvents,
  SearchAnswer,
} from './types'

interface Options {
  towns: Pick<GeoDatabase, 'findTowns' | 'findLargeTowns'>
  watchTruck: WatchTruck
}

const logger = getLogger('app.services.navigation')

/**
 * Also the initial value of `lastManeuver`, so an engine that has nothing to report yet emits no
 * event for it.
 */
const noGuidance: Maneuver = {
  guidanceInstruction: 'Enter a stop for route guidance.',
  distanceToNextTurn: '',
  streetNameForNextTurn: '',
  exitRoadName: '',
  turnIconForNextTurn: 'turnIconNone',
}
const lostTruck: Maneuver = {
  ...noGuidance,
  guidanceInstruction: "Looking for the truck's position…",
}
/** A shorter move doesn't show in which direction the truck is heading. */
const leastMilesMoved = 0.02
/** How far the truck drives after a new route couldn't be found, before the engine tries again. */
const retryMiles = 2

/** The middle of the country. Used to tell day from night until the truck's position is known. */
const kansas: Point = { latitude: 39.8, longitude: -98.6 }

/** Finds truck routes along main roads, and guides drivers along them. Works offline. */
export class NavigationEngine extends Emitter<SdkEvents> implements NavigationSdk {
  readonly scene = new SceneStore()
  private maps: MapSource = createBundledMaps()
  private timer: ReturnType<typeof setInterval> | undefined

  private readonly locator: TruckLocator
  private readonly planner: RoutePlanner
  private guidance: Guidance | null = null
  /**
   * While this is true, positions neither advance the guidance nor trigger a new route. `guide`
   * resets it, so starting on a route also ends a pause.
   */
  private isPaused = false
  /**
   * What listeners were last told. `reportManeuver` compares with it to avoid repeating an event.
   */
  private lastManeuver = noGuidance
  /**
   * Where the engine last looked for a new route. Null allows the next search to start at once.
   */
  private lastAttempt: Point | null = null

  private view: MapViewType = 'mapViewType2DNoWidgets'
  /**
   * The view to return to from the itinerary, so it never holds the itinerary itself.
   */
  private viewBefore: MapViewType = this.view
  private mapMode: MapMode = 'mapModeAuto'
  private isMuted = false

  constructor(private readonly options: Options) {
    super()
    this.planner = new RoutePlanner(options.towns)
    this.locator = new TruckLocator(options.watchTruck, {
      onMeasured: position => this.emit('positionUpdated', position),
      onUnknown: () => this.emit('positionLost', undefined),
      onLocated: (position, time) => this.takePosition(position, time),
      onLost: () => this.reportManeuver(),
    })
    this.takeMaps(this.maps)
    this.updateLight()
  }

  async initMaps() {
    this.start()
    this.emit('routeStatus', { type: 'readyToAddStops' })
  }

  async suspendModule() {
    this.stop()
  }

  async resumeModule() {
    this.start()
  }

  async stopMaps() {
    this.stop()
  }

  async deleteCopilotData() {
    this.maps.remove()
    return true
  }

  // This engine needs no notification, because it doesn't run without the app.
  async setNotificationChannelId() {}

  /**
   * Settings with other names are accepted and ignored.
   */
  async setConfigValue({ name, value }: ConfigValue) {
    if (name === 'configChevronDisplay')
      this.scene.set({ isTruckHidden: value === 'chevronDisplayNone' })
  }

  // The map has no points of interest.
  async setPOIDisplaySetting() {}

  /** Replaces the maps. Developers use this to simulate a phone without maps. */
  takeMaps(maps: MapSource) {
    this.maps = maps
    maps.onStatus = status => {
      this.emit('mapDataStatus', status)
      if (status.type === 'mapDataUpdate' && status.status === 'downloadStatusSucceeded')
        this.emit('routeStatus', { type: 'readyToAddStops' })
    }
    if (maps.installed.length === 0)
      this.emit('mapDataStatus', { type: 'readyToDownloadInitialMapData' })
  }

  async getInstalledMaps() {
    return this.maps.installed
  }

  async downloadMaps(): Promise<DownloadResponse> {
    return this.maps.download()
  }

  async pauseMapDownload() {
    return this.maps.pause()
  }

  async resumeMapDownload() {
    return this.maps.resume()
  }

  async cancelMapDownload() {
    return this.maps.cancel()
  }

  async singleSearchInit() {
    this.emit('routeStatus', { type: 'singleSearchReady' })
  }

  /**
   * A town's name goes into `city`, while `name` stays blank. If no town matches, the answer is an
   * empty list, still with `singleSearchOK`.
   */
  async singleSearch(text: string): Promise<SearchAnswer> {
    const towns = await this.options.towns.findTowns(text)
    const stops = towns.map(({ name, state, latitude, longitude }) => ({
      ...emptyStop,
      city: name,
      state,
      latitude,
      longitude,
    }))
    return { stops, error: 'singleSearchOK' }
  }

  /**
   * Replaces all earlier markers. The ids count from 1, so three stops return "1", "2" and "3".
   */
  async addImageSet(stops: readonly Point[]) {
    const markers = stops.map(({ latitude, longitude }, index) => ({
      id: `${index + 1}`,
      latitude,
      longitude,
    }))
    this.scene.set({ markers })
    // The frame of an empty list would have infinite edges, so the camera stays as it is.
    if (markers.length > 0) this.scene.set({ camera: getFrame(markers) })
    return markers.map(({ id }) => id)
  }

  async clearImageSets() {
    this.scene.set({ markers: [] })
  }

  /**
   * The planner reads the profile whenever it looks for routes, so a change affects the next
   * search, including one during guidance, but not the routes already found.
   */
  async setRoutingProfile(_name: string, profile: Readonly<Record<string, unknown>>) {
    this.planner.profile = profile
  }

  async addNewRoute(
    planned: readonly PlannedStop[],
    mode: RoutePreviewMode,
    hasFixedStart: boolean,
  ) {
    // This has to come before `plan`. It replaces the planner's list of stops, which is how work
    // on an older plan notices that it is outdated.
    this.endRoute()
    // Read the position now. If it is still unknown, the caller has already added another start, so
    // a later one would be wrong.
    const { position, course } = this.locator
    // Without a start from here, the first planned stop is where the route begins.
    const start = hasFixedStart || !position ? null : { ...position, heading: course.heading }
    const isWanted = await this.planner.plan(planned, start)
    // Don't wait for the routes, because events report them.
    if (isWanted && mode !== 'routePreviewModeNoPreview') void this.preview()
  }

  /**
   * Unlike `preview`, this lets errors reach the caller instead of reporting
   * `failedRouteCalculation`.
   */
  async calculateRoute() {
    const [routes, roads] = await Promise.all([this.planner.findPlannedRoutes(1), openRoads()])
    // Otherwise, the caller would think that guidance has started.
    if (!routes) throw new Error('the route is no longer wanted')
    this.guide(routes[0], roads)
    this.emit('routeStatus', { type: 'completeRouteCalculation' })
  }

  /**
   * Returns an empty list if no route is chosen.
   */
  async getRouteLegs() {
    const { routes, chosenRouteId } = this.scene.get()
    const route = routes.find(({ id }) => id === chosenRouteId)
    return (route?.legs ?? []).map(({ miles, hours }) => ({
      time: toSeconds(hours),
      distance: miles * metersPerMile,
    }))
  }

  /**
   * An unknown id leaves the choice unchanged. Unlike `tapRoute`, this emits no event, because the
   * caller gets the result directly.
   */
  async selectAlternateRoute(id: string) {
    const isKnown = this.scene.get().routes.some(route => route.id === id)
    if (isKnown) this.scene.set({ chosenRouteId: id })
    return isKnown
  }

  async clearRoute() {
    this.endRoute()
  }

  async isReceivingGPSSignal() {
    return this.locator.position !== null
  }

  async showNavigationView() {
    this.followTruck()
    this.emit('uiStatus', { type: 'showNavigationScreen', view: this.view })
  }

  async pauseNavigation() {
    this.isPaused = true
    stopTurn()
  }

  /**
   * Continues the current guidance if its route is still the chosen one. Otherwise, this starts
   * guidance along the chosen route, for example one selected from a preview.
   */
  async resumeNavigation() {
    this.isPaused = false
    const { routes, chosenRouteId } = this.scene.get()
    const route = routes.find(({ id }) => id === chosenRouteId)
    if (!route || this.guidance?.route === route) return
    const roads = await openRoads()
    // The route may have been cleared in the meantime.
    if (this.scene.get().routes.includes(route)) this.guide(route, roads)
  }

  async getNavigationInfo() {
    if (!this.guidance) return {}
    const { miles, hours } = this.guidance.remaining
    return { distanceToDest: miles * metersPerMile, timeToDest: toSeconds(hours) }
  }

  async lockToChevron() {
    if (!this.scene.get().truck) return false
    this.followTruck()
    return true
  }

  async setMapFrame(south: number, west: number, north: number, east: number) {
    this.scene.set({ camera: { south, west, north, east } })
  }

  async getMapMode() {
    return this.mapMode
  }

  async setMapMode(mode: MapMode) {
    this.mapMode = mode
    this.updateLight()
  }

  async getVoiceMuted() {
    return this.isMuted
  }

  /**
   * Unmuting doesn't repeat what was missed. The guidance checks this flag for each text, so the
   * next one is spoken.
   */
  async setVoiceMuted(isMuted: boolean) {
    this.isMuted = isMuted
    if (isMuted) stopTurn()
  }

  findLargeTowns(count: number, area?: Box) {
    return this.options.towns.findLargeTowns(count, area)
  }

  showView(view: MapViewType) {
    if (view === this.view) return
    // From 2D to the itinerary, this remembers 2D. Moving on from the itinerary leaves that
    // untouched, so `leaveItinerary` can still find it.
    if (this.view !== 'mapViewTypeItinerary') this.viewBefore = this.view
    this.view = view
    this.emit('uiStatus', { type: 'showNavigationScreen', view })
  }

  leaveItinerary() {
    this.showView(this.viewBefore)
  }

  /** Selects the route that the driver has tapped on the map. */
  tapRoute(id: string) {
    this.scene.set({ chosenRouteId: id })
    this.emit('routeStatus', { type: 'alternateRouteSelected', tripId: id })
  }

  /** Stops following the truck, because the driver has moved the map. */
  releaseMap() {
    this.scene.set({ camera: 'free' })
  }

  private start() {
    // Without this, a second start would leave the earlier interval running with nothing left to
    // clear it.
    this.stop()
    this.locator.start()
    this.updateLight()
    // Night can fall while the truck is parked, when no change of position or mode would update
    // the light.
    this.timer = setInterval(() => this.updateLight(), 60_000)
  }

  private stop() {
    // The next driver may start elsewhere, and with a different load.
    this.locator.stop()
    // Starting also runs through here, so the routing profile has to be set after `initMaps` or
    // `resumeModule`, not before.
    this.planner.profile = {}
    clearInterval(this.timer)
    stopTurn()
    // Without a truck, the next position counts as the first one. The routes and the guidance
    // stay, so they survive a suspension.
    this.scene.set({ truck: null, markers: [] })
  }

  private followTruck() {
    this.scene.set({ camera: 'follow', isTruckHidden: false })
  }

  /**
   * The guidance has to take the position before `moveTruck` runs, because the truck is drawn at
   * the place that the guidance has found.
   */
  private takePosition(position: Point, time: number) {
    const { guidance } = this
    if (guidance && !this.isPaused) {
      const isOnRoute = guidance.follow(position, time)
      if (isOnRoute) this.reportManeuver()
      // After a restart, the route may start before it is known on which road the truck is driving.
      const isBlind = guidance.route.stops[0].heading === undefined
      if (!isOnRoute || (isBlind && this.locator.course.isBegunOnRoad))
        void this.findNewRoute(guidance, position)
    }
    this.moveTruck(position)
  }

  private moveTruck(position: Point) {
    const { truck } = this.scene.get()
    const place = this.guidance?.place
    if (place) {
      // Don't redraw a truck that is standing still.
      if (!truck || !isSamePlace(truck, place)) this.scene.set({ truck: place })
      return
    }
    // Compares with the drawn truck, not with the previous position, so slow moves add up. With
    // steps of 0.01 miles in one direction, the third one redraws the truck, because 0.02 isn't
    // more than the limit.
    const hasMoved = truck && getMiles(truck, position) > leastMilesMoved
    if (truck && !hasMoved) return
    // A first position shows no direction, so the truck points north until it has moved.
    this.scene.set({ truck: { ...position, heading: truck ? getHeading(truck, position) : 0 } })
    // Until now, the light was that of Kansas.
    if (!truck) this.updateLight()
  }

  private updateLight() {
    const { mapMode } = this
    const isDark = isNight(this.scene.get().truck ?? kansas, Date.now())
    this.scene.set({ isNight: mapMode === 'mapModeAuto' ? isDark : mapMode === 'mapModeNight' })
  }

  private async preview() {
    try {
      const routes = await this.planner.findPlannedRoutes()
      // The plan was replaced during the search. Its routes or its failure would confuse whoever
      // waits for the newer one, so nothing is reported.
      if (!routes) return
      // The scene is filled before the events, so that listeners can already select a route or
      // read its legs.
      this.scene.set({ routes, camera: getFrame([...getPoints(routes), ...routes[0].stops]) })
      for (const route of routes)
        this.emit('routeStatus', {
          type: 'routeCalculation',
          alternateRouteInfo: describeRoute(route),
        })
      this.tapRoute(routes[0].id)
      this.emit('routeStatus', { type: 'completeRouteCalculation' })
    } catch (error) {
      logger.info(`no route: ${describeError(error)}`)
      // An index of 0, or an error of another kind, is reported as a failure without blaming an
      // unreachable stop.
      const isUnreachable = error instanceof NoRoadError && error.index > 0
      this.emit('routeStatus', { type: 'failedRouteCalculation', isUnreachable })
    }
  }

  /**
   * Replaces any earlier guidance, and removes the other routes from the scene, so their ids can
   * no longer be selected.
   */
  private guide(route: Route, roads: RoadNetwork) {
    this.guidance = new Guidance(route, roads, text => {
      if (!this.isMuted) sayTurn(text)
    })
    // If the truck leaves this route too, the search for another one shouldn't have to wait for
    // `retryMiles`.
    this.lastAttempt = null
    this.isPaused = false
    this.scene.set({ routes: [route], chosenRouteId: route.id, isGuiding: true })
    const { position } = this.locator
    if (position) {
      // The truck may have driven on while the route was calculated.
      this.guidance.follow(position, position.time)
      this.moveTruck(position)
    }
    this.guidance.begin()
    this.locator.setExact(true)
    this.reportManeuver()
  }

  private async findNewRoute(left: Guidance, position: Point) {
    if (this.lastAttempt && getMiles(this.lastAttempt, position) < retryMiles) return
    // Set before the search begins, so that positions arriving in the meantime don't start more
    // searches. After a failure at mile 10, a position 1.5 miles away is skipped, and one 2 miles
    // away tries again.
    this.lastAttempt = position
    logger.debug('the truck has left its route')
    try {
      const start = { ...position, heading: left.heading ?? this.locator.course.heading }
      const roads = await openRoads()
      // Leaves out the stops already passed, or the truck would be sent back to them. These stops
      // aren't the planner's own list, so the check for outdated results follows below.
      const [route] = await this.planner.findRoutes([start, ...left.stopsAhead], 1)
      // The route may have been cleared or replaced during the search. Then this result belongs to
      // a trip that nobody is driving.
      if (this.guidance === left) this.guide(route!, roads)
    } catch (error) {
      // The old guidance stays in place, so the driver keeps the previous route until a later
      // attempt succeeds.
      logger.info(`no new route: ${describeError(error)}`)
    }
  }

  private endRoute() {
    const { truck } = this.scene.get()
    const { position } = this.locator
    if (this.guidance && position && truck) {
      // During guidance, the truck was drawn on the road. Put it where it was measured, or its next
      // position would look like a move.
      const { latitude, longitude } = position
      this.scene.set({ truck: { ...truck, latitude, longitude } })
    }
    this.planner.clear()
    // Has to follow the correction of the truck above, which depends on the guidance, and precede
    // `reportManeuver`, which would otherwise report the old turn.
    this.guidance = null
    stopTurn()
    this.scene.set({ routes: [], chosenRouteId: null, isGuiding: false })
    this.locator.setExact(false)
    this.reportManeuver()
  }

  private reportManeuver() {
    this.scene.set({ turn: this.guidance?.turn ?? null })
    const { guidance } = this
    // After the arrival, the position no longer matters.
    const isLost = this.locator.isLost && !guidance?.hasArrived
    const current = isLost ? lostTruck : (guidance?.maneuver ?? noGuidance)
    const names = Object.keys(current) as (keyof Maneuver)[]
    // Compares the fields, because an equal maneuver may come as a new object.
    if (names.every(name => current[name] === this.lastManeuver[name])) return
    this.lastManeuver = current
    this.emit('navigationStatus', { type: 'maneuverUpdated', current })
  }
}

/**
 * The scene compares objects by identity, so an equal place in a new object would still notify the
 * maps.
 */
const isSamePlace = (a: Point & { heading: number }, b: Point & { heading: number }) =>
  a.latitude === b.latitude && a.longitude === b.longitude && a.heading === b.heading

/**
 * Leaves out the coordinates, so that whoever builds a stop from this has to supply them.
 */
const emptyStop: Omit<FoundStop, keyof Point> = {
  name: '',
  streetAddress: '',
  city: '',
  state: '',
  zip: '',
  country: '',
}
