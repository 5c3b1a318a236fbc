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

  // The control that opened this screen is gone or covered, so continue at the top of the screen.
  // Wait until the screen is visible, because a browser lays out the page before it moves the
  // focus.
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
  // The browser runs this animation itself, so that rendering the new screen doesn't delay it.
  sliding: {
    animationKeyframes: [{ from: { transform: 'translateX(100%)' }, to: { transform: 'none' } }],
    animationDuration: slideTime,
    animationTimingFunction: 'ease-out',
  } as ViewStyle,
  // Hidden once the next screen covers it. Its scroll positions stay.
  covered: {
    visibility: 'hidden',
    transitionProperty: 'visibility',
    transitionDuration: slideTime,
  } as ViewStyle,
})
