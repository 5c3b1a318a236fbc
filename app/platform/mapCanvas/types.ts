import type { FeatureCollection } from 'geojson'
import type { FilterSpecification, LayerSpecification } from 'maplibre-gl'
import type { Ref } from 'react'
import type { ImageSourcePropType } from 'react-native'

export type MapLayer = Exclude<LayerSpecification, { type: 'custom' }>
export type MapFilter = FilterSpecification
/**
 * The features, the address of a file with them, or the content of such a file in pieces. Don't
 * pass many features as objects, because the page takes long to transfer them to the map's worker.
 */
export type MapFeatures = FeatureCollection | string | readonly string[]

/** The visible part of the world, and the zoom. */
export interface MapArea {
  south: number
  west: number
  north: number
  east: number
  zoom: number
  /**
   * Center of the view. This isn't the center of the area, because a tilted map shows more ahead
   * than behind.
   */
  center?: [longitude: number, latitude: number]
  bearing?: number
}

/** A view of the map. Missing values don't change. */
export interface MapLook {
  /** Shown in the center of the part that the padding leaves free. */
  center?: [longitude: number, latitude: number]
  zoom?: number
  /** The direction at the top, in degrees clockwise from north. */
  bearing?: number
  /** The tilt in degrees. At 0, the map is seen from straight above. */
  pitch?: number
  padding?: { top: number; right: number; bottom: number; left: number }
}

export interface MapMove {
  /** How long the movement takes, in ms. */
  duration: number
  /** Moves at a constant speed, to follow something that keeps moving. */
  isSteady?: boolean
}

/** How far from a finger a feature can be tapped, in pixels. */
export const reach = 14

export interface MapCanvasHandle {
  look(look: MapLook & MapMove): void
}

/**
 * Draws layers of features on a map that the driver can move. The props are the same on all
 * platforms.
 */
export interface MapCanvasProps {
  /**
   * The driver that the map belongs to. Another driver never gets it, because it would briefly show
   * where the first one was.
   */
  owner: string | null
  /**
   * From bottom to top. When this changes, only the colors and pictures of the layers may differ.
   */
  layers: readonly MapLayer[]
  /** The features of each source. To draw a source again, pass a new object. */
  features: Readonly<Record<string, MapFeatures>>
  images: Readonly<Record<string, ImageSourcePropType>>
  /** The font for all texts, and its name in the layers. */
  font: { name: string; file: number }
  start: MapLook
  maxZoom: number
  /** The source whose features can be tapped. `onTap` receives their properties. */
  tapSource: string
  onTap(properties: Readonly<Record<string, unknown>>): void
  onDrag(): void
  /** Called whenever the map has stopped moving. */
  onArea(area: MapArea): void
  /** Called when the map can show another view. */
  onReady(): void
  /** Called if the map can't be drawn, with a reason that a driver understands. */
  onFail(reason: string): void
  ref?: Ref<MapCanvasHandle>
}
