import { View } from 'react-native'
import type { MapCanvasProps } from './types'

// Nothing draws a map there.
export const MapCanvas = (_: MapCanvasProps) => <View />
