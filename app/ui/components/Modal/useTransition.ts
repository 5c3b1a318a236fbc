import { modality } from 'app/platform/modality'
import { useEffect, useEffectEvent, useState } from 'react'
import { Animated, Easing } from 'react-native'

/** A value that moves to 1 while `isOn` and back to 0 afterwards; `onEnd` follows each movement. */
export function useTransition(isOn: boolean, duration: number, onEnd?: () => void) {
  const [value] = useState(() => new Animated.Value(duration ? 0 : 1))
  const end = useEffectEvent(() => onEnd?.())
  useEffect(() => {
    Animated.timing(value, {
      toValue: isOn ? 1 : 0,
      duration,
      easing: Easing.out(Easing.quad),
      useNativeDriver: modality.animatesNatively,
    }).start()
    // The animation itself stands still while the application is hidden.
    const timer = setTimeout(() => end(), duration)
    return () => clearTimeout(timer)
  }, [value, isOn, duration])
  return value
}
