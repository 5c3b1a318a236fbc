import { modality } from 'app/platform/modality'
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'

interface InertProps {
  isInert: boolean
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** A view that nobody can reach while it is inert: not by touch, keyboard or screen reader. */
export function Inert({ isInert, style, children }: InertProps) {
  const view = useRef<View>(null)
  useLayoutEffect(() => {
    if (view.current) modality.setInert(view.current, isInert)
  }, [isInert])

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
