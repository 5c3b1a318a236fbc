/*
 * Drives one animated value, 0 in place and 1 fully away, and derives from it the slide or fade
 * that `away` selects. The effect starts a run to 0 or 1 whenever `isAway` changes, and the native
 * driver then moves the view without further renders.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing, useWindowDimensions } from 'react-native'
import { type MovingViewProps, moveTime } from './types'

export function MovingView({ isAway, away, entering, style, ...props }: MovingViewProps) {
  const { width, height } = useWindowDimensions()
  // An entering view starts at 1, so the first effect runs it to 0. Without `entering`, the value
  // already equals its first target and nothing moves.
  const [distance] = useState(() => new Animated.Value(isAway || entering ? 1 : 0))
  useEffect(() => {
    const toValue = isAway ? 1 : 0
    const easing = Easing.out(Easing.ease)
    Animated.timing(distance, {
      toValue,
      duration: moveTime,
      easing,
      useNativeDriver: true,
    }).start()
  }, [distance, isAway])

  // With a width of 400, `left` maps 0.5 to a shift of -200.
  const to = (end: number) => distance.interpolate({ inputRange: [0, 1], outputRange: [0, end] })
  const motions = {
    left: { transform: [{ translateX: to(-width) }] },
    right: { transform: [{ translateX: to(width) }] },
    below: { transform: [{ translateY: to(height) }] },
    faded: { opacity: distance.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }) },
  }
  return <Animated.View {...props} style={[style, away && motions[away]]} />
}
