import { Emitter, listen } from 'app/core/Emitter'
import type { Box, Point } from 'app/core/sphere'
import type { Route, Turn } from './roads/route'

/** What the map shows. */
export interface Scene {
  /** Where the truck is drawn. During guidance, this is on its route. */
  truck: (Point & { heading: number }) | null
  isTruckHidden: boolean
  /** The routes to choose from, or the one that the truck is following. */
  routes: readonly Route[]
  chosenRouteId: string | null
  isGuiding: boolean
  /** The next turn of the route that the truck is following. */
  turn: Turn | null
  markers: readonly (Point & { id: string })[]
  /** Follows the truck, stays where the driver has moved the map ("free"), or shows an area. */
  camera: 'follow' | 'free' | Box
  isNight: boolean
}

/** Keeps the scene, and notifies the maps when it changes. */
export class SceneStore extends Emitter<{ change: undefined }> {
  private scene: Scene = {
    truck: null,
    isTruckHidden: false,
    routes: [],
    chosenRouteId: null,
    isGuiding: false,
    turn: null,
    markers: [],
    camera: 'follow',
    isNight: false,
  }

  readonly get = () => this.scene

  readonly subscribe = (onChange: () => void) => listen(this, 'change', onChange)

  set(changes: Partial<Scene>) {
    const names = Object.keys(changes) as (keyof Scene)[]
    if (names.every(name => changes[name] === this.scene[name])) return
    this.scene = { ...this.scene, ...changes }
    this.emit('change', undefined)
  }
}

export const getPoints = (routes: Scene['routes']): Point[] =>
  routes.flatMap(({ segments }) => segments.flatMap(({ points }) => points))

/** Returns the smallest box that contains all points. */
export function getFrame(points: readonly Point[]): Box {
  const latitudes = points.map(({ latitude }) => latitude)
  const longitudes = points.map(({ longitude }) => longitude)
  return {
    south: Math.min(...latitudes),
    west: Math.min(...longitudes),
    north: Math.max(...latitudes),
    east: Math.max(...longitudes),
  }
}
