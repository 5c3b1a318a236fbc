import type { Ref } from 'react'
import type { View, ViewProps } from 'react-native'

/** A view that glides to a new place or opacity, without work for the JavaScript thread. */
export interface MovingViewProps extends ViewProps {
  translateX?: number
  opacity?: number
  ref?: Ref<View>
}

export const moveTime = 250
