import { Emitter, listen } from 'app/core/Emitter'
import type { Box, Point } from 'app/core/sphere'
import type { Route, Turn } from './roads/route'

/** What the map is to show. */
export interface Scene {
  /** Where the truck is drawn: on its route as long as it has one. */
  truck: (Point & { heading: number }) | null
  isTruckHidden: boolean
  /** To choose from, or the one that is driven. */
  ways: readonly Route[]
  chosenWay: string | null
  isGuiding: boolean
  /** The next one of the way that is driven. */
  turn: Turn | null
  markers: readonly (Point & { id: string })[]
  /** The map follows the truck, shows a frame, or stays where the driver has moved it. */
  camera: 'follow' | 'free' | Box
  isNight: boolean
}

/** Keeps the scene, and tells the maps when it has changed. */
export class SceneStore extends Emitter<{ change: undefined }> {
  private scene: Scene = {
    truck: null,
    isTruckHidden: false,
    ways: [],
    chosenWay: null,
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

/** All places that they come through. */
export const getPoints = (ways: Scene['ways']): Point[] =>
  ways.flatMap(({ segments }) => segments.flatMap(({ points }) => points))

/** The smallest frame that holds them all. */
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
