import type { Ref } from 'react'
import type { View, ViewProps } from 'react-native'

/** A view that moves away and back without work for the JavaScript thread. */
export interface MovingViewProps extends ViewProps {
  isAway: boolean
  /** Where the view moves to. If missing, it never moves. */
  away?: 'left' | 'right' | 'below' | 'faded'
  /** If true, the view moves in from `away` when it is first drawn. */
  entering?: boolean
  ref?: Ref<View>
}

export const moveTime = 300
