/*
 * Moves the view with CSS alone. A transition covers later changes of `isAway`, while a keyframe
 * animation covers the first drawing, when a transition has no earlier style to start from.
 * Without `away`, the view gets neither.
 */
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { type MovingViewProps, moveTime } from './types'

export function MovingView({ isAway, away, entering, style, ...props }: MovingViewProps) {
  const motion = away && [styles.moving, entering && entrances[away], isAway && places[away]]
  return <View {...props} style={[style, motion]} />
}

const time = { duration: `${moveTime}ms`, easing: 'ease-out' }

const styles = StyleSheet.create({
  moving: {
    transitionProperty: 'transform, opacity',
    transitionDuration: time.duration,
    transitionTimingFunction: time.easing,
  } as ViewStyle,
})

/**
 * A percentage refers to the view's own width, while `vw` and `vh` refer to the window.
 */
const places = StyleSheet.create({
  left: { transform: 'translateX(-100%)' },
  right: { transform: 'translateX(100vw)' },
  below: { transform: 'translateY(100vh)' },
  faded: { opacity: 0 },
})

/**
 * Names only the start. The browser takes the view's own style as the end of the animation, so no
 * second keyframe is needed.
 */
const enterFrom = (place: object) =>
  ({
    animationKeyframes: [{ from: place }],
    animationDuration: time.duration,
    animationTimingFunction: time.easing,
  }) as ViewStyle

const entrances = StyleSheet.create({
  left: enterFrom({ transform: 'translateX(-100%)' }),
  right: enterFrom({ transform: 'translateX(100vw)' }),
  below: enterFrom({ transform: 'translateY(100vh)' }),
  faded: enterFrom({ opacity: 0 }),
})
