import { CommonStyles } from 'app/ui/theme'
import { createContext, type Ref, useCallback, useEffect, useImperativeHandle, useRef } from 'react'
import {
  type HostInstance,
  Image,
  type ImageSourcePropType,
  Keyboard,
  ScrollView,
  type ScrollViewProps,
  TextInput,
} from 'react-native'
import { AboveKeyboard } from './AboveKeyboard'

export interface KeyboardAwareScrollProps extends Omit<ScrollViewProps, 'onLayout' | 'onScroll'> {
  /** Makes the content at least as tall as the visible area. */
  flex?: boolean
  /** Space to keep between the edge and an element that is scrolled into view. */
  extraScrollHeight?: number
  /** A picture behind the content that doesn't scroll with it. */
  background?: ImageSourcePropType
  /** For `scrollTo` and `scrollToEnd`. */
  ref?: Ref<ScrollView>
}

/** Scrolls an element into view. Null outside a `KeyboardAwareScroll`. */
export const RevealContext = createContext<((part: HostInstance) => void) | null>(null)

/**
 * Shows a scroll view that keeps the focused text input above the keyboard. Place it next to the
 * screen's header, not deeper.
 */
export function KeyboardAwareScroll({
  flex = true,
  extraScrollHeight = 12,
  background,
  contentContainerStyle,
  ref,
  ...props
}: KeyboardAwareScrollProps) {
  const scroll = useRef<ScrollView>(null)
  const offset = useRef(0)
  useImperativeHandle(ref, () => scroll.current!, [])

  const reveal = useCallback(
    (part: HostInstance) =>
      part.measureInWindow((_x, top, _width, height) =>
        scroll.current
          ?.getNativeScrollRef()
          ?.measureInWindow((_x, frameTop, _width, frameHeight) => {
            const above = top - extraScrollHeight - frameTop
            const below = top + height + extraScrollHeight - (frameTop + frameHeight)
            // If the element is taller than the visible area, show its top.
            const distance = Math.min(above, Math.max(below, 0))
            if (distance !== 0) scroll.current?.scrollTo({ y: offset.current + distance })
          }),
      ),
    [extraScrollHeight],
  )
  const revealInput = useCallback(() => {
    const input = Keyboard.isVisible() && TextInput.State.currentlyFocusedInput()
    if (input) reveal(input)
  }, [reveal])

  useEffect(() => {
    const shown = Keyboard.addListener('keyboardDidShow', revealInput)
    return () => shown.remove()
  }, [revealInput])

  return (
    <AboveKeyboard>
      {background && <Image source={background} style={CommonStyles.containerBGImage} />}
      <ScrollView
        keyboardDismissMode="interactive"
        keyboardShouldPersistTaps="handled"
        scrollEventThrottle={16}
        {...props}
        ref={scroll}
        // Android only makes room for the keyboard after it has appeared.
        onLayout={revealInput}
        onScroll={event => {
          offset.current = event.nativeEvent.contentOffset.y
        }}
        contentContainerStyle={[flex && { flexGrow: 1 }, contentContainerStyle]}
      >
        <RevealContext value={reveal}>{props.children}</RevealContext>
      </ScrollView>
    </AboveKeyboard>
  )
}
