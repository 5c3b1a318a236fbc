import { createContext, type ReactNode, use, useEffect, useRef, useState } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import type { ScreenStack, StackScreenProps } from './types'

const StackIsShown = createContext({ current: false })

function Stack({ children }: { children: ReactNode }) {
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
  }, [])
  return (
    <StackIsShown value={isShown}>
      <View style={styles.stack}>{children}</View>
    </StackIsShown>
  )
}

function Screen({ isShown, children }: StackScreenProps) {
  const stackIsShown = use(StackIsShown)
  const [slidesIn] = useState(() => stackIsShown.current)
  const view = useRef<View>(null)

  // The control that led here is gone, or covered; go on from the top of this screen. Only once it is
  // seen: a browser lays out the page before it moves the focus.
  useEffect(() => {
    if (!isShown) return
    const timer = setTimeout(() => {
      const element = view.current as unknown as HTMLElement
      if (!element.contains(document.activeElement)) element.focus({ preventScroll: true })
    })
    return () => clearTimeout(timer)
  }, [isShown])

  return (
    <View
      ref={view}
      role="main"
      tabIndex={-1}
      style={[styles.screen, slidesIn && styles.sliding, !isShown && styles.covered]}
    >
      {children}
    </View>
  )
}

export const screenStack = { Stack, Screen } satisfies ScreenStack

const slideTime = '200ms'

const styles = StyleSheet.create({
  stack: { flex: 1, overflow: 'hidden' },
  screen: { ...StyleSheet.absoluteFill, outlineWidth: 0 },
  // Animated by the browser itself, so that drawing the new screen doesn't hold it up.
  sliding: {
    animationKeyframes: [{ from: { transform: 'translateX(100%)' }, to: { transform: 'none' } }],
    animationDuration: slideTime,
    animationTimingFunction: 'ease-out',
  } as ViewStyle,
  // Hidden once the next screen lies over it; its scroll positions stay.
  covered: {
    visibility: 'hidden',
    transitionProperty: 'visibility',
    transitionDuration: slideTime,
  } as ViewStyle,
})
