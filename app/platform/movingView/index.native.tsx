import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { type MovingViewProps, moveTime } from './types'

export function MovingView({ translateX = 0, opacity = 1, style, ...props }: MovingViewProps) {
  const [x] = useState(() => new Animated.Value(translateX))
  const [alpha] = useState(() => new Animated.Value(opacity))
  useEffect(() => move(x, translateX), [x, translateX])
  useEffect(() => move(alpha, opacity), [alpha, opacity])
  return (
    <Animated.View {...props} style={[style, { opacity: alpha, transform: [{ translateX: x }] }]} />
  )
}

function move(value: Animated.Value, toValue: number) {
  const easing = Easing.out(Easing.ease)
  Animated.timing(value, { toValue, duration: moveTime, easing, useNativeDriver: true }).start()
}
