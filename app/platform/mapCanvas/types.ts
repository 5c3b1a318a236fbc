import type { FeatureCollection } from 'geojson'
import type { FilterSpecification, LayerSpecification } from 'maplibre-gl'
import type { Ref } from 'react'
import type { ImageSourcePropType } from 'react-native'

export type MapLayer = Exclude<LayerSpecification, { type: 'custom' }>
export type MapFilter = FilterSpecification
/**
 * Themselves, the address of their file, or what would stand in it, in pieces. The page takes long to
 * hand over many features; a text costs it nothing.
 */
export type MapFeatures = FeatureCollection | string | readonly string[]

/** What can be seen of the world, and how near. */
export interface MapArea {
  south: number
  west: number
  north: number
  east: number
  zoom: number
  /** Of the view. A tilted map sees further ahead than back, so that isn't the area's middle. */
  center?: [longitude: number, latitude: number]
  bearing?: number
}

/** Where the map looks from. What isn't given stays. */
export interface MapLook {
  /** In the middle of what the padding leaves free. */
  center?: [longitude: number, latitude: number]
  zoom?: number
  /** What is up, in degrees clockwise from north. */
  bearing?: number
  /** In degrees from looking straight down. */
  pitch?: number
  padding?: { top: number; right: number; bottom: number; left: number }
}

export interface MapMove {
  /** How long it takes to get there, in milliseconds. */
  duration: number
  /** At an even speed, for what moves on all the time. */
  isSteady?: boolean
}

/** So far around a finger it taps, in pixels. */
export const reach = 14

export interface MapCanvasHandle {
  look(look: MapLook & MapMove): void
}

/** Draws layers of features on a map that fingers can move. The same properties everywhere. */
export interface MapCanvasProps {
  /** Whose map it is. Nobody else gets it: it would still show for a moment where they were. */
  owner: string | null
  /** From the lowest to the uppermost; later ones may differ in colours and pictures only. */
  layers: readonly MapLayer[]
  /** By source; a new object is drawn anew. */
  features: Readonly<Record<string, MapFeatures>>
  images: Readonly<Record<string, ImageSourcePropType>>
  /** The face of all texts, and the name that the layers have for it. */
  font: { name: string; file: number }
  start: MapLook
  maxZoom: number
  /** The source whose features can be tapped; told are their properties. */
  tapSource: string
  onTap(properties: Readonly<Record<string, unknown>>): void
  onDrag(): void
  /** Told whenever it has come to rest. */
  onArea(area: MapArea): void
  /** It can look elsewhere from now on. */
  onReady(): void
  /** It can't be drawn, for a reason that a driver understands. */
  onFail(reason: string): void
  ref?: Ref<MapCanvasHandle>
}
