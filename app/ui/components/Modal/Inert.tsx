/*
 * Blocks its content twice: props stop touches and screen readers, and a layout effect passes the
 * native view to `modality`.
 */
import { modality } from 'app/platform/modality'
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'

interface InertProps {
  isInert: boolean
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Holds a view that touch, keyboard and screen readers can't reach while `isInert` is true. */
export function Inert({ isInert, style, children }: InertProps) {
  const view = useRef<View>(null)
  useLayoutEffect(() => {
    if (view.current) modality.setInert(view.current, isInert)
  }, [isInert])

  // With `box-none`, the wrapper itself takes no touches, so those that miss its children reach
  // what lies below.
  return (
    <View
      ref={view}
      style={style}
      pointerEvents={isInert ? 'none' : 'box-none'}
      accessibilityElementsHidden={isInert}
      importantForAccessibility={isInert ? 'no-hide-descendants' : 'auto'}
    >
      {children}
    </View>
  )
}
