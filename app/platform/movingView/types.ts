import type { Ref } from 'react'
import type { View, ViewProps } from 'react-native'

/** A view that glides away and back without work for the JavaScript thread. */
export interface MovingViewProps extends ViewProps {
  isAway: boolean
  /** Where it is then; without it the view never moves. */
  away?: 'left' | 'right' | 'below' | 'faded'
  /** It comes from there when it is first drawn. */
  entering?: boolean
  ref?: Ref<View>
}

export const moveTime = 300
