import { View } from 'react-native'
import type { MapCanvasProps } from './types'

// Node can't draw a map.
export const MapCanvas = (_: MapCanvasProps) => <View />
