import { StyleSheet, View, type ViewStyle } from 'react-native'
import { type MovingViewProps, moveTime } from './types'

export function MovingView({ translateX = 0, opacity = 1, style, ...props }: MovingViewProps) {
  return (
    <View {...props} style={[style, styles.moving, { opacity, transform: [{ translateX }] }]} />
  )
}

const styles = StyleSheet.create({
  moving: {
    transitionProperty: 'transform, opacity',
    transitionDuration: `${moveTime}ms`,
    transitionTimingFunction: 'ease-out',
  } as ViewStyle,
})
