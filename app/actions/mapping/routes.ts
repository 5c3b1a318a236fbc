/*
 * Calculates routes and guides the driver along them, keeping the store in step with the
 * navigation library. There are two ways to guidance: a trip's stops go straight to
 * startNavigation, while a destination from the search goes through a preview, where the driver
 * picks one of several routes. Trips can also be measured without showing anything, which yields
 * just their legs. The library holds one route at a time, so the flags isCalculating and
 * isNavigating in the store keep these uses apart. The driver's own routing profile is kept on the
 * phone for each user and applies to previews.
 */
import { assert } from 'app/core/assert'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { RoutingProfile } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { findDriveUnderWay } from 'app/models/tripWorkflow/currentStep'
import { getAppState, setAppState } from 'app/services/localStorage/appState'
import type { RouteStop } from 'app/services/navigation/roads/route'
import type { AlternateRoute, PlannedStop, RouteLeg } from 'app/services/navigation/types'
import type { AsyncAction, State } from 'app/types'
import { selectDestination } from './destination'
import { setMapTrackingEnabled, setMapViewType } from './mapSettings'
import {
  ADD_ALTERNATE_ROUTE,
  CALC_ROUTE_BEGAN,
  CALC_ROUTE_DONE,
  CLEAR_ALTERNATE_ROUTES,
  CLEAR_ROUTE,
  NAVIGATION_ENDED,
  NAVIGATION_STARTED,
  SELECT_ALTERNATE_ROUTE,
  SET_ROUTING_PROFILE,
} from './types'

const logger = getLogger('app.actions.mapping')

/** The routing profile of a trip, in the navigation's format. */
type TripProfile = Readonly<Record<string, unknown>> | null

/**
 * Brings back the truck symbol, which selectDestination hides while it shows a destination.
 */
const showTruck = { name: 'configChevronDisplay', value: 'chevronDisplayCurrentRoad' } as const

export const clearAlternateRoutes = () => ({ type: CLEAR_ALTERNATE_ROUTES })
export const addAlternateRoute = (alternateRoute: AlternateRoute) => ({
  type: ADD_ALTERNATE_ROUTE,
  alternateRoute,
})
export const selectAlternateRoute = (id: string) => ({ type: SELECT_ALTERNATE_ROUTE, id })

export const clearRoute =
  (): AsyncAction =>
  async ({ dispatch, mapping }) => {
    await mapping.sdk.clearRoute()
    dispatch({ type: CLEAR_ROUTE })
  }

/** Ends the route preview, whether it is shown or still being calculated. */
export const endPreview =
  (): AsyncAction =>
  async ({ dispatch, getState, mapping: { sdk } }) => {
    await dispatch(clearRoute())
    await sdk.showNavigationView()
    dispatch(clearAlternateRoutes())
    // A preview that is left early would otherwise stay marked as calculating, and assertIdle
    // would refuse the next calculation.
    if (getState().mapping.isCalculating) dispatch({ type: CALC_ROUTE_DONE, error: null })
  }

function assertIdle({ mapping }: State) {
  assert(!mapping.isCalculating, 'calculateRoutes is not reentrant')
  assert(!mapping.isNavigating, 'calculateRoutes can not be used while navigation is active')
  assert(mapping.isReadyToAddStops, 'Copilot not ready to add Stops')
}

/**
 * Starts calculating routes to the chosen destination. The navigation reports each route when it
 * finds it.
 */
export const calculateRouteWithPreview =
  (): AsyncAction =>
  async ({ dispatch, getState, mapping: { sdk } }) => {
    const { selectedDestination, routingProfile } = getState().mapping
    assert(selectedDestination, 'no selected destination')
    assertIdle(getState())
    await sdk.clearImageSets()
    dispatch({ type: CALC_ROUTE_BEGAN })
    dispatch(clearAlternateRoutes())
    try {
      // With a GPS signal, the destination is the only stop and the library starts from its own
      // position. Without one, the ELD's location goes in front, which gives two stops: current
      // location, destination.
      const stops: RouteStop[] = [selectedDestination]
      if (!(await sdk.isReceivingGPSSignal())) {
        logger.debug("Copilot doesn't know where we are, using location from ELD")
        stops.unshift(getCurrentLocation(getState()))
      }
      if (routingProfile) {
        logger.debug(`toll roads: ${routingProfile.tollRoadUsage}`)
        // A rejected profile is only logged, so the driver still gets routes, though without these
        // preferences. In calculateRoutes, the same failure ends the calculation.
        await sdk
          .setRoutingProfile('User Defined', routingProfile.toCopilot())
          .catch(error => logger.error(`setRoutingProfile failed: ${describeError(error)}`))
      }
      // On success, no CALC_ROUTE_DONE is dispatched here, because the routes are still being
      // found when this returns.
      await sdk.addNewRoute(stops, 'routePreviewModeTripMapNoWidgets', false)
    } catch (error) {
      dispatch({ type: CALC_ROUTE_DONE, error: toError(error).message })
      throw error
    }
  }

export function getCurrentLocation({ eld: { hrLatitude, hrLongitude } }: State): RouteStop {
  // Compares with null, because 0 is a valid coordinate.
  assert(
    hrLatitude !== null && hrLongitude !== null,
    'cannot navigate because current location is unknown',
  )
  return { name: 'current location', latitude: hrLatitude, longitude: hrLongitude }
}

/** Returns the legs of a trip, or the reason why there are none. Leaves nothing on the map. */
export const calculateRoutes =
  (
    locations: readonly PlannedStop[],
    routingProfile: TripProfile,
    fixedStart: boolean,
  ): AsyncAction<[legs: readonly RouteLeg[], error: string | null]> =>
  async ({ dispatch, getState, mapping: { sdk } }) => {
    assertIdle(getState())
    assert(
      !findDriveUnderWay(getState().tripWorkflow.activeWorkflow),
      'calculateRoutes can not be used while navigation is pending',
    )
    // No await separates the checks above from this dispatch, so a second call can't slip in
    // between them.
    dispatch({ type: CALC_ROUTE_BEGAN })
    const { voiceMuted } = getState().mapping
    let legs: readonly RouteLeg[] = []
    let error: string | null = null
    try {
      // Mutes the library directly rather than through setVoiceMutedState, so the store keeps the
      // driver's choice. A voice that was already muted is left alone here and at the end.
      if (!voiceMuted) await sdk.setVoiceMuted(true)
      if (routingProfile) await sdk.setRoutingProfile('workflow', routingProfile)
      logger.debug(`calculating the way through ${JSON.stringify(locations)}`)
      await sdk.addNewRoute(locations, 'routePreviewModeNoPreview', fixedStart)
      await sdk.calculateRoute()
      legs = await sdk.getRouteLegs()
      // A way through n locations has n - 1 legs. If there are as many legs as locations, the
      // first one is extra and is dropped: 3 locations with 3 legs return the last 2, while 3
      // locations with 2 legs return both.
      if (legs.length === locations.length) legs = legs.slice(1)
    } catch (failure) {
      // A failed calculation becomes part of the result instead of an exception, and the legs stay
      // empty.
      error = toError(failure).message
      logger.debug(`calculateRoutes error ${error}`)
    }
    try {
      await dispatch(clearRoute())
      if (!voiceMuted) await sdk.setVoiceMuted(false)
    } finally {
      // Dispatched even if the clean-up fails, so that later calculations aren't blocked. The
      // caller then gets the clean-up's error instead of the legs.
      dispatch({ type: CALC_ROUTE_DONE, results: legs, error })
    }
    return [legs, error]
  }

/** Starts guiding the driver along a trip. */
export const startNavigation =
  (locations: readonly PlannedStop[], routingProfile: TripProfile = null): AsyncAction =>
  async ({ dispatch, getState, mapping: { sdk } }) => {
    assert(!getState().mapping.isNavigating, 'navigation already running')
    // Nothing is caught here: if a step fails, the caller gets the error and the store never shows
    // navigation as started.
    if (routingProfile) await sdk.setRoutingProfile('workflow', routingProfile)
    await sdk.addNewRoute(locations, 'routePreviewModeNoPreview', false)
    await sdk.calculateRoute()
    dispatch(beginNavigation())
  }

/** Starts guiding the driver along the route that was selected in the preview. */
export const startNavigationToSelectedRoute =
  (): AsyncAction =>
  async ({ dispatch, getState, mapping: { sdk } }) => {
    const id = getState().mapping.selectedAlternateRoute
    assert(id !== null, 'no selected alternate route')
    // The call inside the log message is what selects the route, so it has to stay even if the
    // message goes.
    logger.debug(`selectAlternateRoute returned ${await sdk.selectAlternateRoute(id)}`)
    await sdk.showNavigationView()
    await sdk.setConfigValue(showTruck)
    await sdk.resumeNavigation()
    dispatch(beginNavigation())
  }

/**
 * Doesn't wait for the map to follow the truck. If that fails, for example because the position is
 * unknown, it is logged and guidance goes on.
 */
const beginNavigation =
  (): AsyncAction =>
  async ({ dispatch }) => {
    dispatch(setMapViewType('mapViewType3DNoWidgets'))
    dispatch(setMapTrackingEnabled(true)).catch(error =>
      logger.info(`the map doesn't follow the truck: ${describeError(error)}`),
    )
    dispatch({ type: NAVIGATION_STARTED })
  }

/** Ends the preview if the driver doesn't want any of the routes. */
export const cancelRouteSelection =
  (): AsyncAction =>
  async ({ dispatch, mapping: { sdk } }) => {
    await dispatch(endPreview())
    await dispatch(selectDestination(null))
    // Clearing the destination changes only the store, so the truck symbol has to be restored
    // separately.
    await sdk.setConfigValue(showTruck)
    await sdk.resumeNavigation()
  }

/** Ends the search after the driver has cleared the search field. */
export const leaveSearch =
  (): AsyncAction =>
  async ({ dispatch, mapping }) => {
    await mapping.sdk.clearImageSets()
    await dispatch(cancelRouteSelection())
  }

export const stopNavigation =
  (): AsyncAction =>
  async ({ dispatch }) => {
    // Comes first, so if the library can't clear its route, the store goes on showing the
    // navigation as active.
    await dispatch(clearRoute())
    dispatch({ type: NAVIGATION_ENDED })
    dispatch(clearAlternateRoutes())
    await dispatch(selectDestination(null))
    dispatch(setMapViewType('mapViewType2DNoWidgets'))
  }

/** Loads what the driver has entered about the truck. */
export const loadRoutingProfile =
  (): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { user } = getState()
    if (!user) return
    try {
      // The key contains the user's id, so drivers who share a phone keep separate profiles. If
      // nothing is stored, the store is left as it is.
      const stored = await db.dispatch(getAppState(`routingProfile:${user.id!}`))
      if (!stored) return
      const routingProfile = Model.deserialize(stored, RoutingProfile)
      dispatch({ type: SET_ROUTING_PROFILE, routingProfile })
    } catch (error) {
      // The driver's logs must open anyway.
      logger.error(`cannot load the routing profile: ${describeError(error)}`)
    }
  }

export const setRoutingProfile =
  (routingProfile: RoutingProfile): AsyncAction =>
  async ({ db, dispatch, getState }) => {
    const { user } = getState()
    assert(user, 'user missing')
    // Saved before the store changes, so a profile that couldn't be saved isn't shown as set.
    await db.dispatch(setAppState(`routingProfile:${user.id!}`, Model.serialize(routingProfile)))
    dispatch({ type: SET_ROUTING_PROFILE, routingProfile })
  }
